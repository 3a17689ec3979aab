import { expect, it } from "vitest";
import { ACCOUNT_SIGNED_OUT } from "../src/server/procedures.ts";
import { SHORT_SIGN_IN } from "./sessions.ts";
import { TestDevice, testServer } from "./test-device.ts";

const ada = { name: "ada", email: "ada@example.org", icon: "" };
const bob = { name: "bob", email: "bob@example.org", icon: "" };

it("keeps the accounts of a device together and apart from those of others", async () => {
  const server = testServer();
  const laptop = new TestDevice(server);
  const adasHash = await laptop.register("ada");
  const bobsHash = await laptop.register("bob");
  expect(adasHash).toMatch(/^[a-z0-9]{30}$/);
  expect((await laptop.post("accounts_get", {})).users).toEqual([ada, bob]);
  expect(await laptop.post("account_switch", { email: ada.email })).toEqual({ success: "true", hash: adasHash });

  const phone = new TestDevice(server);
  expect(await phone.post("accounts_get", {})).toEqual({ success: "true", users: [] });
  expect(await phone.post("load", {}, adasHash)).toEqual({ success: "false", redirect_to_login: "true" });
  const login = await phone.post("login", { email: "BOB@example.org", pass: "bob's password" });
  expect(login).toMatchObject({ success: "true", token: phone.token, hash: bobsHash, ...bob });
  expect(await phone.post("account_switch", { email: ada.email })).toMatchObject({ failure: ACCOUNT_SIGNED_OUT });
  expect(await phone.post("load", {}, adasHash)).toHaveProperty("redirect_to_login");
});

it("loads an empty account", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const hash = await device.register("ada");
  const answer = await device.post("load", {}, hash);
  expect(answer).toMatchObject({ success: "true", hash, ...ada, layout: "user", sync: 0, stack: {}, login_count: 1 });
  expect(answer).toHaveProperty("created", server.clock.now / 1000);
  expect(answer).toHaveProperty("settings._modified.quick_bar_origin", {});
  expect(await device.post("load", {})).toEqual({ success: "false", not_found: "true" });
});

it("signs out by itself where people asked not to be remembered", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  await device.register("ada");
  await device.post("register", { name: "bob", email: "bob@example.org", pass: "bob's password", stay_logged_in: 0 });
  server.clock.now += SHORT_SIGN_IN;
  expect((await device.post("accounts_get", {})).users).toEqual([ada]);
});

it("names every faulty field of a refused form and stores nothing", async () => {
  const server = testServer();
  const device = new TestDevice(server);
  const refused = await device.send("register", { name: " ", email: "ada", pass: "short" });
  expect(refused.status).toBe(200);
  expect(Object.keys((await refused.json()) as object)).toEqual(["success", "name", "email", "pass"]);
  expect(Object.keys(await device.post("register", {} as never))).toEqual(["success", "name", "email", "pass"]);

  // Of two registrations at once, one gets the address.
  const answers = await Promise.all(
    ["one password", "two passwords"].map((pass) =>
      new TestDevice(server).post("register", { name: "ada", email: "Ada@example.org", pass }),
    ),
  );
  expect(answers.map(({ success }) => success).sort()).toEqual(["false", "true"]);
  expect(answers.find(({ success }) => success === "false")).toHaveProperty("email");

  const wrongPassword = await device.post("login", { email: "ada@example.org", pass: "wrong" });
  expect(wrongPassword).toEqual({ success: "false", pass: expect.any(String) });
  expect(await device.post("login", { email: "nobody@example.org", pass: "wrong" })).toEqual(wrongPassword);
  expect(device.token).toBe("");
});
