import { expect, it } from "vitest";
import { TEST_ADDRESS, TestDevice, type TestServer, testServer } from "../server/test-device.ts";
import { CODE_LIFE, MAIL_LIMITS, MAX_WRONG_CODES, STRANGERS_MAILS } from "./mailed-codes.ts";

const email = "ada@example.org";
const refused = { success: "false", failure: "email_code_invalid" };
let requests = 0;

/** Requests a sign-in mail, and returns its text with the code and the link. */
async function mailed(server: TestServer, device: TestDevice) {
  const request = String(++requests).padStart(43, "r");
  server.clock.now += MAIL_LIMITS[0]!.within;
  expect(await device.post("email_login_send", { email: ` ${email} `, request })).toEqual({
    success: "true",
    resend_in: 60,
  });
  const [mail] = server.outbox.list();
  const [, code = ""] = /^(\d{6})$/m.exec(mail!.text)!;
  const [, link = ""] = new RegExp(`^${TEST_ADDRESS}/email-login#${request}\\.([\\w-]{43})$`, "m").exec(mail!.text)!;
  return { request, code, link, wrong: code === "000000" ? "000001" : "000000", text: mail!.text };
}

async function serverWithAda() {
  const server = testServer();
  const hash = await new TestDevice(server).register("ada");
  return { server, hash, device: new TestDevice(server) };
}

it("signs in once, with the code or the link of an e-mail", async () => {
  const { server, hash, device } = await serverWithAda();
  const first = await mailed(server, device);
  const second = await mailed(server, device);
  // Someone else may have registered with this address, so the date is mentioned.
  expect(first.text).toContain("This account was created on January 1, 2030.");
  const byCode = { request: first.request, code: first.code, stayLoggedIn: "1" } as const;
  expect(await device.post("email_login_verify", { ...byCode, request: second.request })).toEqual(refused);
  expect(await device.post("email_login_verify", byCode)).toMatchObject({ success: "true", hash, token: device.token });
  expect((await device.post("accounts_get", {})).users).toHaveLength(1);
  expect((await mailed(server, new TestDevice(server))).text).not.toContain("This account was created");
  expect(await device.post("email_login_verify", { ...byCode, code: undefined, link: first.link })).toEqual(refused);

  const byLink = { request: second.request, link: second.link, stayLoggedIn: "1" } as const;
  expect(await device.post("email_login_verify", { ...byLink, link: first.link })).toEqual(refused);
  expect(await device.post("email_login_verify", byLink)).toMatchObject({ success: "true", hash });
  for (const again of [byLink, { ...byLink, link: undefined, code: second.code }]) {
    expect(await device.post("email_login_verify", again)).toEqual(refused);
  }
});

it("refuses an expired code, and all codes after five wrong ones", async () => {
  const { server, device } = await serverWithAda();
  const late = await mailed(server, device);
  server.clock.now += CODE_LIFE;
  expect(await device.post("email_login_verify", { ...late, link: undefined, stayLoggedIn: "1" })).toEqual(refused);

  const { request, code, wrong, link } = await mailed(server, device);
  const enter = (typed: string) =>
    device.post("email_login_verify", { request, code: typed, stayLoggedIn: "1" }).then(({ success }) => success);
  const guesses = await Promise.all(Array.from({ length: MAX_WRONG_CODES }, () => enter(wrong)));
  expect([...new Set(guesses), await enter(code)]).toEqual(["false", "false"]);
  // A link can't be guessed, so it still works.
  expect(await device.post("email_login_verify", { request, link, stayLoggedIn: "1" })).toHaveProperty("hash");
});

it("limits the number of e-mails to an address, whether it has an account or not", async () => {
  const { server, device } = await serverWithAda();
  for (const address of [email, "nobody@example.org"]) {
    const send = () =>
      device.post("email_login_send", { email: address, request: String(++requests).padStart(43, "r") });
    const answers = [await send(), await send()];
    for (let mail = 1; mail < 5; mail++) {
      server.clock.now += 60_000;
      answers.push(await send());
    }
    expect(answers.filter(({ success }) => success === "true")).toHaveLength(5);
    expect(answers[1]).toEqual({ success: "false", failure: "email_throttled", retry_after: 60 });
    // The last answer says when the next e-mail is possible, and that is correct.
    expect(answers.at(-1)).toEqual({ success: "true", resend_in: 56 * 60 });
    server.clock.now += 56 * 60_000;
    expect((await send()).success).toBe("true");
  }
  expect(server.outbox.list()[0]).toMatchObject({ to: "nobody@example.org", text: expect.not.stringMatching(/\d{6}/) });
  const invalid = { email: "ada", request: "r".repeat(43) };
  expect(await device.post("email_login_send", invalid)).toEqual({ success: "false", failure: "email_invalid" });
});

it("sends e-mails to owners, however many strangers have requested for them", async () => {
  const { server, hash } = await serverWithAda();
  const owner = new TestDevice(server);
  await owner.post("login", { email, pass: "ada's password" });
  await owner.send("logout", {}, hash, "logout");
  const ask = async (device: TestDevice, address = device.address) => {
    device.address = address;
    const request = String(++requests).padStart(43, "r");
    return (await device.post("email_login_send", { email, request })).success;
  };
  const stranger = new TestDevice(server);
  expect([await ask(stranger), await ask(stranger), await ask(owner), await ask(owner)]).toEqual([
    ...["true", "false"],
    ...["true", "false"],
  ]);
  // The owner's new device is in their home network, unlike the stranger.
  expect(await ask(new TestDevice(server), "2001:db8:1::1")).toBe("true");
  expect(await ask(stranger, "2001:db8:1:2::1")).toBe("false");
  for (let network = 2; network < STRANGERS_MAILS; network++) {
    expect(await ask(stranger, `::ffff:198.51.100.${network}`)).toBe("true");
  }
  expect(await ask(stranger, "198.51.100.1")).toBe("false");
  server.clock.now += MAIL_LIMITS[0]!.within;
  expect(await ask(owner)).toBe("true");
});
