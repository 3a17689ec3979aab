import { expect, it } from "vitest";
import { AVATAR_PATH, type SyncAnswer } from "../../shared/protocol/index.ts";
import { TEST_ADDRESS, TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import { renewOldPictures } from "./icons.ts";
import { seal } from "./sealed-fixture.ts";

const SVG = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path d="M0 0h9v9z"/></svg>';
const GIF = "GIF89a\x01\0\x01\0\0\0\0";
const OTHER_GIF = `${GIF};`;

const get = (server: TestServer, path: string) => server.fetch(new Request(TEST_ADDRESS + path));
const file = (content: string) => new File([content], "picture");
const link = { parent_id: 0, is_url: "true", nickname: "Page", value: "x%253A" } as const;

it("stores an icon, serves it at its address, and replaces it in every window", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const faviconBase64 = Buffer.from(GIF).toString("base64");
  const added = await device.post("new", { ...link, faviconBase64, faviconFormat: "png" }, hash);
  if (!("stack_id" in added)) throw new Error(JSON.stringify(added));
  expect(added.icon).toMatch(/^\/images\/icons\/[0-9a-f]{32}\.gif$/);
  expect(await (await get(server, added.icon)).text()).toBe(GIF);

  const upload = { stack_id: added.stack_id, file_type: "png", sync: 1, file: file(OTHER_GIF) };
  const answer = (await (await device.send("stack_icon", upload, hash)).json()) as { icon: string };
  expect(answer).toMatchObject({
    success: "true",
    updateSync: [{ event_action: "edit", key: "icon", value: answer.icon, stack_id: added.stack_id }],
  });
  const picture = await get(server, answer.icon);
  expect(picture.headers.get("content-type")).toBe("image/gif");
  // When it is opened directly, it must not run as one of our pages.
  expect(picture.headers.get("content-security-policy")).toMatch(/default-src 'none';.* sandbox/);

  const plain = await device.send("get_icon", { stack_id: added.stack_id }, hash);
  expect([plain.headers.get("content-type"), await plain.text()]).toEqual(["image/gif", OTHER_GIF]);
  // Another window has chosen a different one since.
  const remove = (icon: string) => device.post("stack_icon_remove", { stack_id: added.stack_id, icon, sync: 2 }, hash);
  expect(await remove(added.icon)).toMatchObject({ success: "false", code: "icon_changed" });
  expect(await remove(answer.icon)).toMatchObject({ updateSync: [{ event_action: "edit", key: "icon", value: "" }] });
  expect(await remove(answer.icon)).toMatchObject({ success: "true", updateSync: [{ value: "" }] });
  for (const content of ["no picture", SVG, GIF + "x".repeat(2 * 1024 * 1024)]) {
    const refused = await device.send("stack_icon", { ...upload, file: file(content) }, hash);
    expect(await refused.json()).toHaveProperty("success", "false");
  }
  // An invalid icon is no reason to lose a bookmark.
  expect(await device.post("new", { ...link, faviconBase64: "bm8=" }, hash)).toMatchObject({
    success: "true",
    icon: "",
  });
  expect((await get(server, "/images/icons/unknown.png")).status).toBe(404);
});

it("only returns encrypted icons to their own account", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  server.database.run("UPDATE account SET key_check = 'check', ete_index = 3");
  const texts = { nickname: seal("Page", 3), value: seal("x:", 3), is_ete: "true", ete_index: 3 } as const;
  const sealed = { ...link, ...texts, faviconBase64: seal("icon", 3), faviconFormat: "png" };
  const added = await device.post("new", sealed, hash);
  if (!("stack_id" in added)) throw new Error(JSON.stringify(added));
  expect(added).toMatchObject({ ete_index: 3, web_data_id: 0 });
  expect(added.icon.split(".")[1]).toBe("png");
  const read = () => device.post("get_icon", { stack_id: added.stack_id, force_text: 1 }, hash);
  expect(await read()).toEqual({ success: "true", text: seal("icon", 3) });
  expect((await get(server, `/images/icons/${added.icon}`)).status).toBe(404);

  const upload = { stack_id: added.stack_id, file_type: "jpg", file: file(seal("another one", 3)), ete_index: 3 };
  await device.send("stack_icon", upload, hash);
  expect(await read()).toEqual({ success: "true", text: seal("another one", 3) });
  expect(await (await device.send("stack_icon", { ...upload, ete_index: 2 }, hash)).json()).toHaveProperty("error");
  expect(await device.post("new", link, hash)).toMatchObject({ success: "false", code: "encryption_changed" });
  expect(await new TestDevice(server).post("get_icon", { stack_id: added.stack_id }, hash)).toHaveProperty(
    "redirect_to_login",
  );
});

it("stores the account's picture", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const answer = await device.send("account_icon", { file_type: "gif", file: file(GIF) }, hash);
  const { icon } = (await answer.json()) as { icon: string };
  expect((await device.post("accounts_get", {})).users).toMatchObject([{ icon }]);
  expect(await (await get(server, AVATAR_PATH + icon)).text()).toBe(GIF);
});

it("converts SVG images stored by an earlier version to bitmaps, and removes those that no page should show", async () => {
  const server = testServer();
  const { database } = server;
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const other = await device.register("bob");
  const pictures = {
    ...{ "0.svg": `${SVG} `, "1.gif": OTHER_GIF, "2.svg": SVG },
    "3.svg": SVG.replace("<path", "<text>知</text><path"),
  };
  for (const [name, content] of Object.entries(pictures)) {
    await device.post("new", link, name === "0.svg" ? other : hash);
    database.run("INSERT INTO picture VALUES (?, ?, 0, ?)", name, name, Buffer.from(content));
    database.run("INSERT INTO unchecked_picture VALUES (?)", name);
    database.run(
      "UPDATE stack SET icon = ? WHERE stack_id = (SELECT max(stack_id) FROM stack)",
      `/images/icons/${name}`,
    );
  }
  // This account accepts no changes now, but doesn't delay the others. The icon must still exist when its encryption
  // continues.
  await device.post("new", link, other);
  database.run("UPDATE stack SET icon = '!/images/icons/2.svg' WHERE stack_id = 5");
  database.run("UPDATE account SET converting = 1 WHERE id = 2");
  await renewOldPictures(database, 0);
  const { updateSync } = (await device.post("sync", { sync: 3 }, hash)) as SyncAnswer;
  const edit = { event_action: "edit", key: "icon" };
  expect(updateSync).toMatchObject([
    { ...edit, value: expect.stringMatching(/\.png$/), stack_id: 3 },
    { ...edit, value: "", stack_id: 4 },
  ]);
  const icons = [...Object.keys(pictures).map((name) => `/images/icons/${name}`), updateSync![0]!.value];
  expect(await Promise.all(icons.map(async (icon) => (await get(server, String(icon))).status))).toEqual([
    200, 200, 404, 404, 200,
  ]);
  const waiting = database.one("SELECT icon FROM stack WHERE stack_id = 5");
  expect(waiting).toEqual({ icon: `!${updateSync![0]!.value}` });
});
