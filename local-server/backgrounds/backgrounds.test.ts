import { expect, it } from "vitest";
import type { BackgroundPicture } from "../../shared/protocol/index.ts";
import { TEST_ADDRESS, TestDevice, testServer } from "../server/test-device.ts";

const GIF = "GIF89a\x01\0\x01\0\0\0\0";

it("finds photos that can be loaded, page by page", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const find = async (value: string, page?: number) => {
    const { output } = await device.post("searchUnsplashBackground", { value, ...(page && { page }) }, hash);
    return output.map(({ id }) => id);
  };
  const { output: popular } = await device.post("loadPopularUnsplashPhotos", {}, hash);
  expect(popular.map(({ id }) => id)).toEqual(await find(""));
  expect(new Set([...(await find("")), ...(await find("", 2))]).size).toBe(12);
  expect([await find("", 3), await find("Berge  rosa"), await find("nowhere")]).toEqual([[], ["mountain-dawn"], []]);
  for (const path of popular.map(({ full }) => full)) {
    const response = await server.fetch(new Request(TEST_ADDRESS + path));
    expect([response.status, await response.text()]).toEqual([200, expect.stringMatching(/^<svg .*<\/svg>$/)]);
  }
});

it("sets the user's own background picture, and another one for a collection", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  await device.post("checkShareURL", { stack_id: 0, path: "garden", web_feed_name: "", password: "" }, hash);
  const upload = async (
    path: string,
    proc: "background_image_upload" | "web_feed_background_upload",
    content: string,
  ) => {
    const answer = await device.sendTo(path, proc, { sync: 1, file: new File([content], "a.gif") });
    return answer.json();
  };
  const stored = async (path: string) => {
    const answer = await device.postTo(path, "load", {});
    const text = "settings" in answer && answer.settings.display["background-image"];
    return text ? (JSON.parse(String(text)) as BackgroundPicture) : text;
  };
  const own = `/bookmarks/index/acc/${hash}`;
  const { picture, updateSync } = await upload(own, "background_image_upload", GIF);
  expect(updateSync).toMatchObject([{ table: "settings", key: "background-image", value: JSON.stringify(picture) }]);
  expect([await stored(own), await stored("/w/garden")]).toEqual([picture, undefined]);

  const other = await upload("/w/garden", "web_feed_background_upload", `${GIF};`);
  expect(await stored("/w/garden")).toEqual(other.picture);
  expect((await server.fetch(new Request(TEST_ADDRESS + other.picture.full))).status).toBe(200);
  expect(await upload(own, "background_image_upload", "text")).toMatchObject({ success: "false", code: "no_picture" });

  await device.post("removeUnsplashBackground", { scene: "display", key: "background-image", sync: 0 }, hash);
  expect([await stored(own), await stored("/w/garden")]).toEqual(["", other.picture]);
});
