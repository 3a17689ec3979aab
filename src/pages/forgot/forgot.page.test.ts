/*
 * Runs the two password pages on their real markup and styles, with the server replaced by a queue
 * of answers. A test queues an answer before the step that sends a request, then checks the
 * visible view and the posted fields. The mocked post takes the answers in order, so a missing or
 * surplus one shifts all that follow.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import "../../core/styles/base.css";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { forward, go, setInAppPath } from "../../core/routing/router.ts";
import { translateHtml } from "../../core/texts/translations.ts";
import { ProcedureError } from "../../server/requests/call.ts";
import { postToAddress } from "../../server/requests/post-to-address.ts";
import styles from "./forgot.css?inline";
import forgotMarkup from "./forgot.html?raw";
import { forgot } from "./forgot.ts";
import recoverMarkup from "./recover.html?raw";
import { recover } from "./recover.ts";

// Only forward is replaced, so that opening the account can be observed without navigating; open()
// still needs the router's real functions.
vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../../core/routing/is-framed.ts"), () => ({ isFramed: () => false }));
vi.mock(import("../../server/requests/post-to-address.ts"), () => ({ postToAddress: vi.fn() }));

installPagePlugins();
// Views are told apart by checkVisibility(), which depends on these styles.
document.head.append(Object.assign(document.createElement("style"), { textContent: styles }));

/**
 * Has to pass isAccountHash, or the recovery page would treat the sign-in as failed.
 */
const HASH = "abcde12345".repeat(3);
const LINK = `/forgot/recover/${"k".repeat(30)}`;

/**
 * Functions rather than promises, so a rejection only comes into being when a request takes it and
 * is never left unhandled in the queue.
 */
const answers: (() => unknown)[] = [];
const posts = () => vi.mocked(postToAddress).mock.calls.map(([url, post]) => [new URL(url).pathname, post]);
const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(selector)!;
const error = () => document.querySelector(".fieldError")?.textContent;
const shownTitle = () =>
  [...document.querySelectorAll(".entranceTitle")].find((title) => title.checkVisibility())?.textContent;

/**
 * The markup has to be in place before the action runs, because the page classes look up their
 * elements on construction.
 */
function open(path: string, markup: string, action: () => void): void {
  go("memory");
  setInAppPath(path);
  document.body.innerHTML = translateHtml(markup);
  action();
}

/**
 * The submit handler runs synchronously up to its request, so the wait below begins after the
 * button has been marked as loading. It also ends at once if the page ignores the submission.
 */
async function submit(field: string, text: string, button: string): Promise<void> {
  find<HTMLInputElement>(field).value = text;
  find(field).closest("form")!.requestSubmit();
  await vi.waitFor(() => expect(find(button).classList.contains("buttonLoading")).toBe(false));
}

beforeEach(() => {
  vi.clearAllMocks();
  answers.length = 0;
  // Only the interval functions are faked, as the countdown runs on them; other timers stay real.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.mocked(postToAddress).mockImplementation(async () => (await answers.shift()!()) as never);
});
afterEach(() => {
  document.body.dispatchEvent(new Event("unload"));
  vi.useRealTimers();
});

it("sends a link, shows an error if it can't, and makes the next one wait for a minute", async () => {
  open("/forgot", forgotMarkup, forgot);
  answers.push(() => ({ success: "false", failure: "email_throttled" }));
  await submit("#forgotEmail", "ada@example.org", ".sendRecoveryEmail");
  expect(error()).toContain("sent an e-mail to this address a short while ago");
  // A rejected request leaves no failure code, so the page falls back to its general text.
  answers.push(() => Promise.reject(new ProcedureError("", 0, "")));
  await submit("#forgotEmail", "ada@example.org", ".sendRecoveryEmail");
  expect(error()).toBe("Could not request the email. Check your connection and try again.");

  answers.push(() => ({ success: "true" }));
  // The spaces are deliberate: the last post checked below has to contain the trimmed address.
  await submit("#forgotEmail", " ada@example.org ", ".sendRecoveryEmail");
  const resend = find<HTMLButtonElement>(".resendRecoveryEmail");
  expect([shownTitle(), error(), resend.textContent, resend.disabled]).toEqual([
    ...["Check your e-mail", undefined, "Send again (60)", true],
  ]);
  // Once the mail is sent, submitting the form again must do nothing. No answer is queued for it,
  // and the count of posts stays at three.
  await submit("#forgotEmail", "ada@example.org", ".sendRecoveryEmail");
  expect(posts().at(-1)).toEqual(["/forgot", { email: "ada@example.org" }]);
  expect(posts()).toHaveLength(3);
  // Sixty ticks take the wait from 60 to 0, which enables the button again.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([resend.textContent, resend.disabled]).toEqual(["Send again", false]);
  answers.push(() => ({ success: "true" }));
  resend.click();
  await vi.waitFor(() => expect(find(".resendRecoveryStatus").textContent).toContain("Sent again."));
  find(".changeRecoveryEmail").click();
  expect([shownTitle(), find<HTMLInputElement>("#forgotEmail").readOnly]).toEqual(["Forgot your password?", false]);
});

it("sets a new password with the link, and opens the account", async () => {
  // Queued before open(), since the page requests the state of the link as soon as it is
  // constructed.
  answers.push(() => ({ success: "true", valid: 1, strong: 1, email: "ada@example.org" }));
  open(LINK, recoverMarkup, recover);
  await vi.waitFor(() => expect(shownTitle()).toBe("Set a new password"));
  expect(find(".passwordRule").checkVisibility()).toBe(true);
  // Without a "valid" field the refusal concerns the password, not the link, so its message
  // appears at the field.
  answers.push(() => ({ success: "false", failure: "pass", message: "Too short" }));
  await submit("#password", "short", ".changePassword");
  expect(error()).toBe("Too short");
  find<HTMLInputElement>("#recoverStay").checked = false;
  // With an empty token no session is stored, but signing in continues.
  answers.push(() => ({ success: "true", valid: 1, hash: HASH, token: "" }));
  await submit("#password", "a new password", ".changePassword");
  await vi.waitFor(() => expect(shownTitle()).toBe("Your password is set"));
  expect(posts()).toEqual([
    [LINK, { load: 1 }],
    [LINK, { pass: "short", stayLoggedIn: 1, change_password: "true" }],
    [LINK, { pass: "a new password", stayLoggedIn: 0, change_password: "true" }],
  ]);
  find(".openAccount").click();
  expect(forward).toHaveBeenCalledExactlyOnceWith(`/${HASH}`);
});

it("says if a link no longer works, even if that is only found out later, and allows another attempt if there is no answer", async () => {
  answers.push(() => Promise.reject(new ProcedureError("", 0, "")));
  open(LINK, recoverMarkup, recover);
  await vi.waitFor(() => expect(shownTitle()).toBe("The link could not be checked"));
  answers.push(() => ({ success: "true", valid: 1 }));
  find(".retryRecovery").click();
  await vi.waitFor(() => expect(shownTitle()).toBe("Set a new password"));
  // The answer is a success whose link is no longer valid; the page has to look at "valid" first.
  answers.push(() => ({ success: "true", valid: 0, used: 1 }));
  await submit("#password", "a new password", ".changePassword");
  expect([shownTitle(), find(".recoverReason").textContent]).toEqual([
    ...["This link no longer works", "It has already been used to set a password."],
  ]);
});
