import { beforeEach, expect, it } from "vitest";
import type { CollectionLoadAnswer, LoadRefusal, PostOf, ProcedureName } from "../../shared/protocol/index.ts";
import { TestDevice, type TestServer, testServer } from "../server/test-device.ts";

let server: TestServer;
let owner: TestDevice;
let guest: TestDevice;

beforeEach(async () => {
  server = testServer();
  [owner, guest] = [new TestDevice(server), new TestDevice(server)];
  const hash = await owner.register("ada");
  await guest.register("bo");
  const folder = await owner.post("new", { parent_id: 0, is_url: "false", nickname: "Garden", value: "" }, hash);
  const stack_id = "stack_id" in folder ? folder.stack_id : 0;
  await owner.post("checkShareURL", { stack_id, path: "garden", web_feed_name: "", password: "" }, hash);
  await at(owner, "web_feed_publish", { enabled: "true" });
  await at(owner, "web_feed_setting", { scene: "access", key: "mode", value: "restricted" });
});

const at = <Name extends ProcedureName>(device: TestDevice, name: Name, fields: PostOf<Name>) =>
  device.postTo("/w/garden", name, fields);
const ask = (role: "read" | "write") => at(guest, "web_feed_request_access", { role });
const BO = { user_id: 2, email: "bo@example.org" };
const rightOf = async (device: TestDevice) => {
  const answer = (await at(device, "load", {})) as Partial<CollectionLoadAnswer & LoadRefusal>;
  if (answer.success === "false") return answer.disabled ? "closed" : "none";
  return answer.web_feed_admin === "true" ? "admin" : answer.web_feed_can_write === "true" ? "write" : "read";
};

it("opens for a user who has requested and received access, until that is removed", async () => {
  await ask("read");
  expect(await at(owner, "load", {})).toMatchObject({ web_feed_access: [{ ...BO, role: "read", status: "pending" }] });
  const approve = { user_id: 2, role: "read", status: "approved" } as const;
  expect(await at(owner, "web_feed_access_status", approve)).toMatchObject({
    access: [{ ...BO, role: "read", status: "approved" }],
  });
  expect(await rightOf(guest)).toBe("read");

  // Requesting write access works without read access.
  await ask("write");
  await at(owner, "web_feed_access_remove", { user_id: 2, role: "write" });
  expect(await rightOf(guest)).toBe("read");
  expect(await at(owner, "web_feed_access_remove", { user_id: 2, role: "read" })).toMatchObject({ access: [] });
  expect(await rightOf(guest)).toBe("none");
});

it("gives users the permission that was granted last", async () => {
  const add = (role: "read" | "write" | "admin", email = "Bo@example.org ") =>
    at(owner, "web_feed_access_add", { email, role });
  expect(await add("read", "nobody@example.org")).toMatchObject({ not_found: "true", access: [] });
  for (const role of ["admin", "read", "write"] as const) {
    expect(await add(role)).toMatchObject({ access: [{ ...BO, role, status: "approved" }] });
    expect(await rightOf(guest)).toBe(role);
  }
  // The owner keeps all permissions.
  expect(await add("read", "ada@example.org")).toMatchObject({ access: [BO] });
  expect(await rightOf(owner)).toBe("admin");
  await at(owner, "web_feed_publish", {});
  expect([await rightOf(guest), await rightOf(owner)]).toEqual(["closed", "admin"]);
});
