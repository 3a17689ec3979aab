import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { isFramed } from "../../core/routing/is-framed.ts";
import { callProcedure } from "../../server/requests/call.ts";
import { showLoginLink, showQrLogin } from "./device-sign-in.ts";

vi.mock(import("../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));
vi.mock(import("../../core/routing/is-framed.ts"), () => ({ isFramed: vi.fn(() => false) }));

installPagePlugins();

const HASH = "abcde12345".repeat(3);
const MINUTES = 60_000;

let made = 0;
let state = "waiting";
let start: () => Promise<unknown>;

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(`.deviceSignIn ${selector}`)!;
const posts = (kind: string) =>
  vi.mocked(callProcedure).mock.calls.flatMap(([name, post]) => (name === `qr_auth_${kind}` ? [post] : []));
const notice = () => document.querySelector("#hard_message")?.textContent;
const status = () => find(".deviceLoginStatus").textContent;

async function begin(show: typeof showQrLogin): Promise<() => void> {
  const close = await show(HASH);
  find(".interstitialDialogAction.primary").click();
  await vi.waitFor(() => expect(posts("start")).not.toEqual([]));
  await vi.advanceTimersByTimeAsync(0);
  return close;
}

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  made = 0;
  state = "waiting";
  start = async () => ({ success: "true", code: `code${++made}`, monitor: `monitor${made}` });
  vi.mocked(callProcedure).mockImplementation(async (name) => {
    if (name === "qr_auth_start") return (await start()) as never;
    return { success: "true", ...(name === "qr_auth_status" && { state }) } as never;
  });
});
afterEach(() => {
  document.body.dispatchEvent(new Event("unload"));
  document.body.replaceChildren();
  vi.useRealTimers();
});

it("shows a link for five minutes, which stays valid when the panel closes", async () => {
  await begin(showLoginLink);
  const field = find<HTMLInputElement>(".deviceLoginLinkRow input");
  expect(field.value).toMatch(/^http.*\/login-link\/code1$/);
  expect([status(), document.activeElement]).toEqual(["Valid for another 5:00.", find(".copyUrlButton")]);
  // A triple click selects the whole link.
  const press = new MouseEvent("mousedown", { bubbles: true, cancelable: true, detail: 3 });
  expect(field.dispatchEvent(press)).toBe(true);
  // Screen readers don't announce the countdown, only its start and its end.
  const live = () => find(".deviceLoginStatus").ariaLive;
  expect(live()).toBe("polite");
  await vi.advanceTimersByTimeAsync(3000);
  expect([status(), live()]).toEqual(["Valid for another 4:57.", "off"]);
  await vi.advanceTimersByTimeAsync(5 * MINUTES);
  expect([field.value, find<HTMLButtonElement>(".copyUrlButton").disabled, live()]).toEqual(["", true, "polite"]);
  const asked = posts("status").length;
  await vi.advanceTimersByTimeAsync(MINUTES);
  expect(posts("status")).toHaveLength(asked);
  find(".interstitialDialogClose").click();
  expect(posts("cancel")).toEqual([]);
});

it("replaces an expired QR code, and cancels the current one when the panel closes", async () => {
  const close = await begin(showQrLogin);
  await vi.waitFor(() => expect(find<HTMLImageElement>("img").hidden).toBe(false));
  const first = find<HTMLImageElement>("img").src;
  state = "expired";
  await vi.advanceTimersByTimeAsync(3000);
  state = "waiting";
  await vi.waitFor(() => expect(find<HTMLImageElement>("img").src).not.toBe(first));
  expect([posts("start").length, posts("cancel")]).toEqual([2, [{ code: "code1", monitor: "monitor1" }]]);
  close();
  expect(posts("cancel").at(-1)).toEqual({ code: "code2", monitor: "monitor2" });
});

it("closes with a message once the other device is signed in", async () => {
  await begin(showQrLogin);
  state = "used";
  await vi.advanceTimersByTimeAsync(3000);
  await vi.waitFor(() => expect(notice()).toContain("The other device is logged in."));
  expect([document.querySelector(".deviceSignIn"), posts("cancel").length]).toEqual([null, 1]);
});

it("cancels a code that arrives after the panel was closed, and creates none inside another site's page", async () => {
  let answer = (_code: unknown) => {};
  start = () => new Promise((resolve) => (answer = resolve));
  const close = await begin(showLoginLink);
  close();
  answer({ success: "true", code: "late", monitor: "m" });
  await vi.waitFor(() => expect(posts("cancel")).toEqual([{ code: "late", monitor: "m" }]));
  vi.mocked(isFramed).mockReturnValueOnce(true);
  await expect(showQrLogin(HASH)).rejects.toThrow();
  expect(document.querySelector(".deviceSignIn")).toBeNull();
});

it("shows a failure, and tries again when the user returns to the window", async () => {
  start = async () => ({ success: "false", error: "No" });
  await begin(showLoginLink);
  await vi.waitFor(() => expect(status()).toContain("This did not work."));
  start = async () => ({ success: "true", code: "next", monitor: "m" });
  document.dispatchEvent(new Event("visibilitychange"));
  await vi.waitFor(() => expect(find<HTMLInputElement>(".deviceLoginLinkRow input").value).toContain("/next"));
});
