import { expect, it } from "vitest";
import { TestDevice, testServer } from "../server/test-device.ts";

it("remembers for its owner with which kinds of clients an account was opened", async () => {
  const device = new TestDevice(testServer());
  const hash = await device.register("ada");
  const used = async () => (await device.post("get_used_modalities", {}, hash)) as { used_modalities: string[] };
  expect(await used()).toEqual({ success: "true", used_modalities: [] });
  for (const modality of ["extension-firefox", "desktop-mac", "extension-firefox", "no such client", ""]) {
    expect(await device.post("load", { modality }, hash)).toHaveProperty("hash", hash);
  }
  expect((await used()).used_modalities).toEqual(["desktop-mac", "extension-firefox"]);
});
