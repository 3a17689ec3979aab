import { expect, it } from "vitest";
import { openSession } from "../access/sessions.ts";
import type { Call } from "../call/call.ts";
import { enter, NoRight } from "./rights.ts";
import { TestDevice, testServer } from "./test-device.ts";

it("asks for any sign-in where no account is meant", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const { database, clock } = server;
  const call = () => ({ database, now: clock.now, session: openSession(database, device.token, clock.now) }) as Call;
  expect(() => enter(["signedIn"], call())).toThrow(NoRight);
  await device.register("ada");
  expect(enter(["signedIn"], call())).toBeUndefined();
});
