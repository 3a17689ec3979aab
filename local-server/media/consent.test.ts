import { expect, it } from "vitest";
import { TestDevice, testServer } from "../server/test-device.ts";

it("keeps each choice until players are turned off and on again", async () => {
  const device = new TestDevice(testServer());
  const hash = await device.register("ada");
  const ask = (action: "read" | "allow" | "allowAll" | "deny", provider?: "vimeo" | "directVideo", epoch = "0") =>
    device.post("mediaEmbedConsent", { action, epoch, ...(provider && { provider }), sync: 0 }, hash);

  expect(await ask("read")).toMatchObject({ mediaEmbedConsent: { epoch: "0", choices: {}, enabled: true } });
  expect(await ask("allow", "vimeo")).toMatchObject({
    success: "true",
    widget_viewer: hash,
    mediaEmbedConsent: { choices: { vimeo: "allow" } },
    updateSync: [{ table: "settings", key: "mediaEmbedConsent" }],
  });
  await ask("deny", "directVideo");
  expect(await ask("allowAll", "vimeo")).toMatchObject({
    mediaEmbedConsent: { allowFuture: true, choices: { directVideo: "deny", figma: "allow" } },
  });

  expect(await device.post("mediaEmbed", { value: 0 }, hash)).toMatchObject({
    mediaEmbedConsent: { epoch: "1", choices: {}, enabled: false, setting: 0 },
  });
  // The user hasn't been asked since.
  expect(await ask("allow", "vimeo", "1")).toMatchObject({ mediaEmbedConsent: { choices: {} } });
  await device.post("mediaEmbed", { value: 1 }, hash);
  expect(await ask("allow", "vimeo", "0")).toMatchObject({ mediaEmbedConsent: { epoch: "2", choices: {} } });
  expect(await ask("allow", "vimeo", "2")).toMatchObject({ mediaEmbedConsent: { choices: { vimeo: "allow" } } });

  const loaded = await device.post("load", {}, hash);
  expect(loaded).toMatchObject({
    settings: {
      config: { mediaEmbed: 1, mediaEmbedConsent: '{"epoch":"2","choices":{"vimeo":"allow"},"allowFuture":false}' },
    },
  });
  expect(await ask("allow")).toHaveProperty("code", "malformed");
});
