import { expect, it } from "vitest";
import { TestDevice, testServer } from "../server/test-device.ts";

const twice = (text: string) => encodeURIComponent(encodeURIComponent(text));

it("stores a captured page once with all of its data, and keeps the title that the user saw", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const page = {
    parent_id: 0,
    order_id: 1,
    title: twice("100% Moos & Farn"),
    url: twice("https://example.org/ä?q=100%25"),
    text: twice("moos,farn"),
    metaDescription: twice("Was im Schatten wächst"),
    metaKeywords: twice("garten, schatten"),
    faviconBase64: "bm8gcGljdHVyZQ==",
    faviconFormat: "png",
    sync: 0,
    request_id: "one",
  };
  const stored = {
    nickname: "100% Moos & Farn",
    value: "https://example.org/ä?q=100%25",
    description: "Was im Schatten wächst",
    keywords: "garten, schatten",
    wordcloud: "moos,farn",
    icon: "",
    is_url: 1,
  };
  const answer = await device.post("new_from_extension", page, hash);
  expect(answer).toMatchObject({ success: "true", ...stored, updateSync: [{ event_action: "add", stack: stored }] });
  expect(await device.post("new_from_extension", page, hash)).toEqual(answer);
  expect(server.database.all("SELECT titled FROM stack")).toEqual([{ titled: 1 }]);
  expect(await device.post("new_from_extension", { ...page, url: "", request_id: "two" }, hash)).toMatchObject({
    code: "no_address",
  });
  expect(await device.post("new_from_extension", { ...page, is_ete: 1, request_id: "three" }, hash)).toMatchObject({
    success: "false",
  });
});
