import { expect, it } from "vitest";
import { TestDevice, testServer } from "../server/test-device.ts";

it("shows a collection's card to everyone who may open the collection", async () => {
  const server = testServer();
  const owner = new TestDevice(server);
  const hash = await owner.register("ada");
  const add = async (parent_id: number, nickname: string, is_url: "true" | "false") => {
    const answer = await owner.post(
      "new",
      { parent_id, is_url, nickname, value: "https%253A%252F%252Fa.example" },
      hash,
    );
    return "stack_id" in answer ? answer.stack_id : 0;
  };
  const stack_id = await add(0, "Garden", "false");
  const inner = await add(stack_id, "Inner", "false");
  for (let count = 1; count <= 30; count++) await add(count > 20 ? inner : stack_id, `Link ${count}`, "true");
  await add(0, "Private", "true");
  const card = (device = new TestDevice(server)) => device.postTo("/w/garden", "splash", {});
  const skip = { success: "true", skip: "true" };
  expect(await card()).toEqual(skip);

  await owner.post("checkShareURL", { stack_id, path: "garden", web_feed_name: "", password: "" }, hash);
  expect(await card()).toEqual(skip);
  await owner.post("webfeed_enabled", { stack_id, enabled: "true" }, hash);
  const answer = await card();
  expect(answer).toMatchObject({ title: "Garden", url: "/w/garden", intBookmarks: 30 });
  expect(answer.websites).toHaveLength(23);
  expect(answer.websites![0]).toEqual({ value: "https://a.example", nickname: "Link 1", icon: "" });

  await owner.post("webfeed_password", { stack_id, password: "tidewater" }, hash);
  const guest = new TestDevice(server);
  expect(await card(guest)).toEqual({ success: "true", authenticate: "true" });
  await guest.postTo("/w/garden", "web_feed_password", { password: "tidewater" });
  expect(await card(guest)).toHaveProperty("title", "Garden");
  await owner.postTo("/w/garden", "web_feed_setting", { scene: "access", key: "mode", value: "restricted" });
  expect(await card(guest)).toEqual(skip);
});
