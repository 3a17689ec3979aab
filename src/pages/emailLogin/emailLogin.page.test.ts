import { afterEach, beforeEach, expect, it, vi } from "vitest";
import "../../core/styles/base.css";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { isFramed } from "../../core/routing/is-framed.ts";
import { reloadPage } from "../../core/routing/reload-page.ts";
import { forward, go, setInAppPath } from "../../core/routing/router.ts";
import { translateHtml } from "../../core/texts/translations.ts";
import { callProcedure, ProcedureError } from "../../server/requests/call.ts";
import markup from "./emailLogin.html?raw";
import { emailLogin } from "./emailLogin.ts";

installPagePlugins();

vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));
vi.mock(import("../../core/routing/reload-page.ts"), () => ({ reloadPage: vi.fn() }));
vi.mock(import("../../core/routing/is-framed.ts"), () => ({ isFramed: vi.fn(() => false) }));

const HASH = "abcde12345".repeat(3);
const LINK = `#${"r".repeat(43)}.${"l".repeat(43)}`;
const INVALID = "This code or link is invalid, expired, or already used.";

/** The requests and their answers, in order */
const posted = () =>
  vi.mocked(callProcedure).mock.calls.map(([name, post]): Record<string, unknown> => ({ name, ...post }));
const answers: (() => unknown)[] = [];

const find = <Kind extends HTMLElement>(name: string) => document.querySelector<Kind>(`#emailLogin${name}`)!;
const texts = () => ["Title", "Status", "Submit"].map((name) => find(name).textContent);
const isShown = (name: string) => find(name).checkVisibility();

function open(address = "/email-login"): void {
  document.body.dispatchEvent(new Event("unload"));
  go("memory");
  setInAppPath(address);
  document.body.innerHTML = translateHtml(markup);
  emailLogin();
}

async function submit(): Promise<void> {
  find<HTMLFormElement>("Form").requestSubmit();
  await vi.waitFor(() => expect(find("Submit").ariaBusy).toBeNull());
}

async function askForCode(email = "ada@example.org"): Promise<void> {
  find<HTMLInputElement>("Email").value = email;
  answers.push(() => ({ success: "true", resend_in: 60 }));
  await submit();
}

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
  answers.length = 0;
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], shouldAdvanceTime: true });
  vi.spyOn(history, "replaceState").mockImplementation(() => {});
  vi.mocked(callProcedure).mockImplementation(async () => (await answers.shift()!()) as never);
});
afterEach(() => vi.useRealTimers());

it("sends a code, which stays valid after a reload, and signs in with it", async () => {
  open();
  expect([isShown("CodeRow"), texts()[2]]).toEqual([false, "Send code"]);
  await askForCode(" ada@example.org ");
  const request = posted()[0]!["request"];
  expect(posted()).toEqual([{ name: "email_login_send", email: "ada@example.org", request }]);

  open();
  expect(texts()).toEqual(["Check your e-mail", "Your six-digit code is on its way.", "Log in"]);
  expect([find<HTMLInputElement>("Email").value, document.activeElement]).toEqual(["ada@example.org", find("Code")]);
  expect(find("Resend").textContent).toMatch(/^Send again \((?:1:00|0:59)\)$/);

  const code = find<HTMLInputElement>("Code");
  const type = (typed: string) => {
    code.value = typed;
    code.dispatchEvent(new Event("input"));
  };
  type("12 345");
  find("Submit").focus();
  await submit();
  expect([texts()[1], posted().length]).toEqual([expect.stringContaining(INVALID), 1]);
  // The next digit replaces the wrong code.
  expect([document.activeElement, code.selectionStart, code.selectionEnd]).toEqual([code, 0, 5]);
  type("12 34 56");
  answers.push(() => ({ success: true, hash: HASH }));
  await submit();
  expect([forward, code.value]).toEqual([expect.toSatisfy((mock) => !mock.mock.calls.length), "123456"]);
  answers.push(() => ({ success: "true", token: "", hash: HASH }));
  await submit();
  expect(posted().at(-1)).toEqual({ name: "email_login_verify", request, code: "123456", stayLoggedIn: "1" });
  expect(vi.mocked(forward).mock.calls).toEqual([[`/${HASH}`]]);
  expect(localStorage.getItem("last_access_hash")).toBe(HASH);
  open();
  expect(isShown("CodeRow")).toBe(false);
});

it("keeps the earlier code if no new one was sent", async () => {
  open();
  await askForCode();
  const [stored] = Object.values(localStorage) as string[];
  find<HTMLInputElement>("Code").value = "123";
  find("Resend").click();
  expect(posted()).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(60_000);
  answers.push(() => ({ success: "false", failure: "email_throttled", retry_after: 3600 }));
  find("Resend").click();
  await vi.waitFor(() => expect(texts()[1]).toContain("Please wait"));
  expect(find("Resend").textContent).toMatch(/\((?:1:00:00|59:59)\)$/);
  expect(find<HTMLInputElement>("Code").value).toBe("123");
  const [kept] = Object.values(localStorage) as string[];
  expect(JSON.parse(kept!).request).toBe(JSON.parse(stored!).request);
});

it("discards the code of another address, and shows why nothing was sent", async () => {
  open();
  await askForCode();
  const email = find<HTMLInputElement>("Email");
  email.value = "bob@example.org";
  email.dispatchEvent(new Event("change"));
  expect([isShown("CodeRow"), localStorage.length]).toEqual([false, 0]);
  answers.push(() => Promise.reject(new ProcedureError("", 0, "")));
  await submit();
  expect([texts()[1], find("Status").className]).toEqual([
    expect.stringContaining("did not work"),
    "entranceText fieldError",
  ]);
  find("Change").click();
  expect([document.activeElement, localStorage.length]).toEqual([email, 0]);
});

it("offers to send another code if another address was typed on the way to the page", async () => {
  open();
  await askForCode("ada@exmple.org");
  find<HTMLInputElement>("Email").value = "ada@example.org";
  // Unlike a real click, this doesn't leave the test's page.
  find("Back").dispatchEvent(new Event("click"));
  open();
  expect([texts()[2], find<HTMLInputElement>("Email").value]).toEqual(["Send code", "ada@example.org"]);
});

it("confirms the link of an e-mail, and returns to what requires the sign-in", async () => {
  const waiting = `/accounts#cli-auth/${"i".repeat(32)}`;
  open(`/email-login?return=${encodeURIComponent(waiting)}${LINK}`);
  expect([isShown("EmailRow"), isShown("CodeRow"), document.activeElement]).toEqual([false, false, find("Submit")]);
  expect(history.replaceState).toHaveBeenCalledWith(
    history.state,
    "",
    `/email-login?return=${encodeURIComponent(waiting)}`,
  );
  answers.push(() => ({ success: "true", token: "", hash: HASH }));
  await submit();
  const [request, link] = LINK.slice(1).split(".");
  expect(posted()).toEqual([{ name: "email_login_verify", request, link, stayLoggedIn: "1" }]);
  expect(forward).toHaveBeenCalledWith(waiting);
});

it("follows a link that is pasted into the address bar while the page is open", () => {
  open();
  window.dispatchEvent(new HashChangeEvent("hashchange"));
  expect(reloadPage).toHaveBeenCalledOnce();
  document.body.dispatchEvent(new Event("unload"));
  window.dispatchEvent(new HashChangeEvent("hashchange"));
  expect(reloadPage).toHaveBeenCalledOnce();
});

it("refuses an invalid link, and any use inside another website", async () => {
  open("/email-login#abc");
  expect([texts()[1], isShown("Form")]).toEqual([expect.stringContaining(INVALID), true]);
  vi.mocked(isFramed).mockReturnValueOnce(true);
  open(`/email-login${LINK}`);
  expect([texts()[1], isShown("Form")]).toEqual([expect.stringContaining(INVALID), false]);
});
