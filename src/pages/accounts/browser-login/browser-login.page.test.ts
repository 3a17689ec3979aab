import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { challengeOf, requestIdOf } from "../../../../shared/protocol/browser-login-proof.ts";
import { forward } from "../../../core/routing/router.ts";
import { callProcedure } from "../../../server/requests/call.ts";
import {
  find,
  HASH,
  isShown,
  openAccounts,
  resetPage,
  server,
  showAccounts,
  textOf,
} from "../testing/accounts-fixture.ts";

vi.mock(import("../../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));
vi.mock(import("../../../core/routing/is-framed.ts"), () => ({ isFramed: () => false }));

const KEY = "dovenix_browser_login";
const MINUTES = 60_000;

/** The secure storage of the desktop application */
const kept = new Map<string, string>();
const openExternalUrl = vi.fn(async () => true);
const title = () => textOf(".extensionAuthApprovalTitle");
const isWaiting = () => isShown(".extensionAuthOpenBrowserButton");
const posts = (name: string) =>
  vi.mocked(callProcedure).mock.calls.flatMap((call) => (call[0] === name ? [call[1]] : []));

/** Simulates the user leaving the window and returning. */
function comeBack(): void {
  window.dispatchEvent(new Event("blur"));
  window.dispatchEvent(new Event("focus"));
}

function inDesktopApplication(): void {
  const hotkey = { success: true, accelerator: "CommandOrControl+Shift+Space", message: "" };
  vi.stubGlobal("dovenixDesktop", {
    getHotkeyStatus: async () => hotkey,
    getProtectedValue: async (name: string) => kept.get(name) ?? null,
    setProtectedValue: async (name: string, value: string) => void kept.set(name, value),
    removeProtectedValue: async (name: string) => void kept.delete(name),
    openExternalUrl,
  });
}

beforeEach(() => {
  resetPage();
  kept.clear();
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], shouldAdvanceTime: true });
  vi.mocked(callProcedure).mockImplementation(async (name, post) => server[name]!({ ...post }) as never);
  server["browser_auth_start"] = () => ({ success: "true" });
  server["browser_auth_poll"] = () => ({ success: "false", pending: "true" });
});
afterEach(() => vi.useRealTimers());

describe("desktop application", () => {
  async function start(): Promise<void> {
    inDesktopApplication();
    await openAccounts();
    find(".extensionAuthRow").click();
    await vi.advanceTimersByTimeAsync(1000);
    await vi.waitFor(() => expect(isWaiting()).toBe(true));
  }

  it("opens the approval in a browser, and signs in once it has been given", async () => {
    await start();
    const { request, verifier } = JSON.parse(kept.get(KEY)!);
    const challenge = await challengeOf(verifier);
    expect([verifier.length, await requestIdOf(challenge)]).toEqual([64, request]);
    expect(posts("browser_auth_start")).toEqual([{ request, challenge }]);
    expect(JSON.stringify([localStorage, sessionStorage])).not.toContain(verifier);

    openExternalUrl.mockResolvedValueOnce(false);
    find(".extensionAuthOpenBrowserButton").click();
    await vi.waitFor(() => expect(textOf(".extensionAuthApprovalDetails")).toContain("could not be opened"));
    find(".extensionAuthOpenBrowserButton").click();
    await vi.waitFor(() => expect(textOf(".extensionAuthApprovalDetails")).toBe(""));
    const address = `/accounts#extension-auth/${request}?origin=desktop&hotkey=Ctrl%2BShift%2BSpace`;
    expect(openExternalUrl).toHaveBeenLastCalledWith(expect.stringContaining(address));

    comeBack();
    await vi.waitFor(() => expect(posts("browser_auth_poll")).toEqual([{ request, verifier }]));
    await vi.advanceTimersByTimeAsync(10);
    expect(isWaiting()).toBe(true);
    server["browser_auth_poll"] = () => ({ success: "true", token: "secret", hash: HASH });
    comeBack();
    await vi.waitFor(() => expect(forward).toHaveBeenCalledWith(`/${HASH}`));
    expect([kept.has(KEY), kept.get("dovenix_native_session")]).toEqual([false, "secret"]);
  });

  it("ignores a path that doesn't belong to an account", async () => {
    await start();
    server["browser_auth_poll"] = () => ({ success: "true", token: "", hash: "/elsewhere.test" });
    comeBack();
    await vi.waitFor(() => expect(textOf("#hard_message")).toContain("could not be opened"));
    expect(forward).not.toHaveBeenCalled();
  });

  it("opens nothing if the sign-in was canceled before the answer arrived", async () => {
    await start();
    let approve = (_answer: unknown) => {};
    server["browser_auth_poll"] = () => new Promise((resolve) => (approve = resolve));
    comeBack();
    await vi.waitFor(() => expect(posts("browser_auth_poll")).toHaveLength(1));
    find(".extensionAuthCloseTab").click();
    approve({ success: "true", token: "", hash: HASH });
    await vi.advanceTimersByTimeAsync(10);
    expect([isWaiting(), isShown(".loginView"), kept.size]).toEqual([false, true, 0]);
    expect(forward).not.toHaveBeenCalled();
  });

  it.each([
    ["has expired", () => vi.advanceTimersByTimeAsync(5 * MINUTES)],
    [
      "was refused",
      async () => {
        server["browser_auth_poll"] = () => ({ success: "false" });
        comeBack();
      },
    ],
  ])("shows a message, and lets the user start again if the sign-in %s", async (_case, end) => {
    await start();
    await end();
    await vi.waitFor(() => expect(textOf("#hard_message")).toContain("has expired or was refused"));
    expect([vi.mocked(forward).mock.calls, kept.size]).toEqual([[["/sign-in-options"]], 0]);
  });

  it("continues a sign-in after a restart, unless it has expired", async () => {
    localStorage.setItem("last_access_hash", HASH);
    const login = { request: "r", verifier: "v", hotkey: "", expires: Date.now() + MINUTES };
    kept.set(KEY, JSON.stringify(login));
    inDesktopApplication();
    await openAccounts(["Anna"]);
    await vi.waitFor(() => expect(isWaiting()).toBe(true));
    expect(forward).not.toHaveBeenCalled();

    resetPage();
    localStorage.setItem("last_access_hash", HASH);
    kept.set(KEY, JSON.stringify({ ...login, expires: Date.now() - 1 }));
    inDesktopApplication();
    void showAccounts(["Anna"]);
    await vi.waitFor(() => expect(forward).toHaveBeenCalledWith(`/${HASH}`));
    expect([posts("browser_auth_poll"), kept.size]).toEqual([[], 0]);
  });
});

it("shows the accounts if the secure storage fails", async () => {
  inDesktopApplication();
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(globalThis.dovenixDesktop!, "getProtectedValue").mockRejectedValue(new Error("locked"));
  await openAccounts(["Anna"]);
  expect(isShown(".userRow")).toBe(true);
});

describe("browser", () => {
  it("shows the address of the approval, to be opened in another browser", async () => {
    const writeText = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
    void showAccounts([], "/browser-login");
    await vi.advanceTimersByTimeAsync(1100);
    await vi.waitFor(() => expect(title()).toBe("Sign in from another browser"));
    expect(document.activeElement).toBe(find(".extensionAuthOpenBrowserButton"));
    find(".extensionAuthOpenBrowserButton").click();
    await vi.waitFor(() => expect(textOf(".extensionAuthApprovalDetails")).toContain("Copied"));
    const { request } = JSON.parse(sessionStorage.getItem(KEY)!);
    expect(writeText).toHaveBeenCalledWith(expect.stringContaining(`#extension-auth/${request}?origin=browser`));
    find(".extensionAuthCloseTab").click();
    expect(forward).toHaveBeenCalledWith("/sign-in-options");
    await vi.waitFor(() => expect(sessionStorage).toHaveLength(0));
  });

  it("still shows the form at other addresses while a sign-in is waiting", async () => {
    const login = { request: "r", verifier: "v", hotkey: "", expires: Date.now() + MINUTES };
    sessionStorage.setItem(KEY, JSON.stringify(login));
    await openAccounts();
    await vi.waitFor(() => expect(posts("browser_auth_poll")).toHaveLength(1));
    await vi.advanceTimersByTimeAsync(10);
    expect([isWaiting(), isShown(".loginView")]).toEqual([false, true]);
  });

  it("offers other ways if the sign-in can't be started", async () => {
    server["browser_auth_start"] = () => ({ success: "false" });
    void showAccounts([], "/browser-login");
    await vi.advanceTimersByTimeAsync(1100);
    await vi.waitFor(() => expect(forward).toHaveBeenCalledWith("/sign-in-options"));
  });
});
