import { expect, it } from "vitest";
import { openSession } from "../access/sessions.ts";
import type { Call } from "../call/call.ts";
import { enter, NoRight } from "./rights.ts";
import { TestDevice, testServer } from "./test-device.ts";

it("requires any session if no account is involved", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const { database, clock } = server;
  const call = () => ({ database, now: clock.now, session: openSession(database, device.token, clock.now) }) as Call;
  expect(() => enter(["signedIn"], call())).toThrow(NoRight);
  await device.register("ada");
  expect(enter(["signedIn"], call())).toBeUndefined();
});

it("doesn't reveal what has happened in a collection without access to it", async () => {
  const server = testServer();
  const [owner, stranger] = [new TestDevice(server), new TestDevice(server)];
  const [hash, own] = [await owner.register("ada"), await stranger.register("bo")];
  const folder = { parent_id: 0, is_url: "false", nickname: "Garden", value: "" } as const;
  const { stack_id } = (await owner.post("new", folder, hash)) as { stack_id: number };
  server.database.run(
    "INSERT INTO collection (account, folder, path, title, created) VALUES (1, ?, 'garden', 'Garden', 0)",
    stack_id,
  );
  await owner.post("new", { ...folder, parent_id: stack_id, nickname: "Rake" }, hash);
  // This concerns the visitor's own account, so it is available to everyone with an account.
  const ask = () => stranger.postTo("/w/garden", "mediaEmbedConsent", { action: "read", sync: 0 });
  expect(await ask()).toMatchObject({ updateSync: [{ stack: { nickname: "Rake" } }] });
  for (const closed of ["password = 'hashed'", "password = '', published = 0"]) {
    server.database.run(`UPDATE collection SET ${closed}`);
    const answer = await ask();
    expect(answer, closed).toMatchObject({ success: "true", widget_viewer: own });
    expect(answer, closed).not.toHaveProperty("updateSync");
    for (const name of ["reminder_due", "reminder_list"] as const) {
      expect(await stranger.postTo("/w/garden", name, { sync: 0 }), closed).not.toHaveProperty("updateSync");
    }
  }
});
