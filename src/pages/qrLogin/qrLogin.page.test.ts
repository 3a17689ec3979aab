/*
 * Runs the sign-in page for codes on its real markup, with the server and the final navigation
 * replaced. Each test queues the answers it expects to be requested, starts the route and waits
 * for a view to become visible. The last test covers the check of pasted links, which needs no
 * page.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import "../../core/styles/base.css";
import { serverAddress } from "../../core/addresses/endpoint.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { currentPath, forward, go, setInAppPath } from "../../core/routing/router.ts";
import { translateHtml } from "../../core/texts/translations.ts";
import { callProcedure, ProcedureError } from "../../server/requests/call.ts";
import { pathOfLink } from "../qrScan/qrScan.ts";
import markup from "./qrLogin.html?raw";
import { qrLogin } from "./qrLogin.ts";

// Only forward is replaced, so the path within the application still works as usual.
vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../../core/routing/is-framed.ts"), () => ({ isFramed: () => false }));
vi.mock(import("../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));

installPagePlugins();

/**
 * 30 characters, the length that the route table expects of an account.
 */
const HASH = "abcde12345".repeat(3);
/**
 * Every call takes the next function from this queue. A call without a queued answer fails, so
 * answers have to be added before the step that requests them.
 */
const answers: (() => unknown)[] = [];
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
/**
 * Gives undefined while the page is busy, since all views are hidden then.
 */
const shown = () => [...document.querySelectorAll("section[id]")].find((view) => view.checkVisibility())?.id;

beforeEach(() => {
  vi.clearAllMocks();
  answers.length = 0;
  vi.spyOn(console, "warn").mockImplementation(() => {});
  // Keeps the page from changing the address of the test document.
  vi.spyOn(history, "replaceState").mockImplementation(() => {});
  vi.mocked(callProcedure).mockImplementation(async () => (await answers.shift()!()) as never);
  go("memory");
  setInAppPath("/login-link/c0de");
  document.body.innerHTML = translateHtml(markup);
});
afterEach(() => document.body.dispatchEvent(new Event("unload")));

it("names the account first, and signs in after a click", async () => {
  answers.push(() => ({ success: "true", name: "Ada", email: "ada@example.org", icon: "" }));
  qrLogin();
  await vi.waitFor(() => expect(shown()).toBe("qrLoginAccount"));
  expect([find("strong").textContent, find("small").textContent]).toEqual(["Ada", "ada@example.org"]);
  expect(vi.mocked(callProcedure).mock.calls[0]![1]).toEqual({ code: "c0de" });
  // The code has left the path before anyone confirms.
  expect(new URL(currentPath()).pathname).toBe("/login-link");
  answers.push(() => ({ success: "true", hash: HASH, token: "" }));
  find(".qrLoginConfirm").click();
  await vi.waitFor(() => expect(forward).toHaveBeenCalledExactlyOnceWith(`/${HASH}`));
  // Only this second call has "confirm", so merely opening the link signs nobody in.
  expect(vi.mocked(callProcedure).mock.calls[1]![1]).toEqual({ code: "c0de", confirm: "1" });
});

it("distinguishes an invalid code from a server that can't be reached", async () => {
  answers.push(() => Promise.reject(new ProcedureError("", 0, "")));
  qrLogin();
  await vi.waitFor(() => expect(shown()).toBe("qrLoginFailed"));
  answers.push(() => ({ success: "false", failure: "device_code_closed" }));
  find(".qrLoginRetry").click();
  await vi.waitFor(() => expect(shown()).toBe("qrLoginClosed"));
});

it("accepts pasted links of this server, and no others", () => {
  const { origin } = new URL(serverAddress);
  expect(pathOfLink(` ${origin}/login-link/a-b_1 `)).toBe("/login-link/a-b_1");
  expect(pathOfLink(`${origin}/qr-login/a1`)).toBe("/qr-login/a1");
  // In order: two texts that are no address, another origin, a path that isn't for signing in, and
  // one segment too many.
  for (const text of [
    "",
    "a1",
    "https://evil.example/login-link/a1",
    `${origin}/logout/index`,
    `${origin}/login-link/a/b`,
  ]) {
    expect(pathOfLink(text), text).toBe("");
  }
});
