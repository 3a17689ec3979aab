/*
 * Runs the sign-in screen on its real markup, with the server and navigation replaced. Requests go
 * to callProcedure, whose mock looks up the answer by name in the shared `server` table, and
 * openings of accounts or other screens show up as calls of forward(). A test usually opens the
 * screen, sets an answer, acts on the page and waits for the visible result. Globals that describe
 * a desktop or native host must be set before the screen opens, because it reads them while
 * starting. resetPage() separates tests, and also separate visits within one test.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { bindPageControls } from "../../core/focus/index.ts";
import { isFramed } from "../../core/routing/is-framed.ts";
import { forward } from "../../core/routing/router.ts";
import { translateHtml } from "../../core/texts/translations.ts";
import { callProcedure, ProcedureError } from "../../server/requests/call.ts";
import emailLoginMarkup from "../emailLogin/emailLogin.html?raw";
import { emailLogin } from "../emailLogin/emailLogin.ts";
import forgotMarkup from "../forgot/forgot.html?raw";
import { forgot } from "../forgot/forgot.ts";
import { accounts } from "./accounts.ts";
import { find, HASH, isShown, openAccounts, resetPage, server, textOf } from "./testing/accounts-fixture.ts";

// The rest of the router stays real, so addresses are still read as usual. Only leaving the screen
// is recorded instead of carried out.
vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));
vi.mock(import("../../core/error-reports/caught-errors.ts"), () => ({
  reportCaughtError: vi.fn(),
  reportError: vi.fn(),
}));
vi.mock(import("../../core/routing/is-framed.ts"), () => ({ isFramed: vi.fn(() => false) }));

/**
 * Status 0 stands for a request that got no response, which leads to the message about the
 * connection. A status such as 500 leads to a general one.
 */
const offline = () => Promise.reject(new ProcedureError("", 0, ""));

async function submit(view: string): Promise<void> {
  find<HTMLFormElement>(`.${view}View`).requestSubmit();
  // Waiting for the button to stop being busy means that the answer has been handled before the
  // test looks at the page.
  await vi.waitFor(() => expect(find(`.${view}View .primary`).ariaBusy).toBeNull());
}

beforeEach(() => {
  resetPage();
  // The table is read at the time of the request, so a test can change an answer after the screen
  // has opened. A name without an entry makes the request fail.
  vi.mocked(callProcedure).mockImplementation(async (name, post) => server[name]!({ ...post }) as never);
});

describe("signing in and registering", () => {
  it("shows a refusal beside its field, which is focused, until it is corrected", async () => {
    await openAccounts();
    // The server objects to several things, but one message is expected: once the password is
    // edited, no .fieldError is left.
    server["login"] = () => ({ success: "false", loginRegister: "?", pass: "<i>Wrong</i>", email: "Unknown" });
    await submit("login");
    const field = find("#loginPassword");
    // Markup in the server's text must appear literally and not become an element.
    expect(textOf(".fieldError")).toBe("<i>Wrong</i>");
    expect(document.activeElement).toBe(field);
    expect(field.ariaInvalid).toBe("true");
    // Following aria-describedby proves that the field really refers to this message, not just
    // that both exist.
    const message = find(`#${field.getAttribute("aria-describedby")}`);
    expect([message.textContent, message.role, field.parentElement!.contains(message)]).toEqual([
      "<i>Wrong</i>",
      "alert",
      true,
    ]);

    field.dispatchEvent(new Event("input", { bubbles: true }));
    expect(textOf(".fieldError")).toBeUndefined();
    expect(field.ariaInvalid).toBeNull();
  });

  // Each row has the end of the test's name, the answer and the expected text. The third has both
  // a general text and a known failure code, and the code's text wins. The last reports success,
  // but its hash isn't that of an account, so it counts as a failure and nothing opens.
  it.each([
    [
      "missing because there is no connection",
      offline,
      "No connection to Dovenix. Please check your network and try again.",
    ],
    ["a message for the whole form", () => ({ success: "false", form: "Closed today." }), "Closed today."],
    [
      "a known error",
      () => ({ success: "false", form: "Closed today.", failure: "app_registration_unavailable" }),
      "New accounts can’t be created in the app at the moment. Please register on the Dovenix website.",
    ],
    ["an unknown error", () => ({ success: "false" }), "Your account could not be created. Please try again."],
    [
      "an account without a valid address",
      () => ({ success: "true", token: "", hash: "//elsewhere.example" }),
      "Your account could not be created. Please try again.",
    ],
  ])("shows an error if the answer is %s", async (_case, answer, text) => {
    await openAccounts();
    server["register"] = answer;
    await submit("register");
    // The child selector requires the message to belong to the form as a whole and not to one of
    // its fields.
    expect(textOf(".registerView > .fieldError")).toBe(text);
    expect(forward).not.toHaveBeenCalled();
  });

  it("shows an error for a sign-in without an answer", async () => {
    await openAccounts();
    server["login"] = () => Promise.reject(new ProcedureError("", 500, ""));
    await submit("login");
    expect(textOf("#hard_message")).toBe("You could not be logged in. Please try again.");
  });

  it("sends the form once while Enter is held down or the button is double-clicked", async () => {
    await openAccounts();
    const login = vi.fn(() => ({ success: "false", pass: "Wrong" }));
    server["login"] = login;
    // Submitted twice in a row, the second time while the first request is still pending, so one
    // call is expected.
    find<HTMLFormElement>(".loginView").requestSubmit();
    await submit("login");
    expect(login).toHaveBeenCalledOnce();
    // Also if the server has already refused the password
    await userEvent.keyboard("{Enter>9/}");
    // Holding Enter repeats the key nine times but may add only one request: one before, two now.
    // It reaches the form because the refusal has focused the password field.
    expect(login).toHaveBeenCalledTimes(2);
    bindPageControls();
    await userEvent.dblClick(find(".loginView .primary"));
    // The double click adds one more, three in total, and the new refusal moves the focus from the
    // button back to the password.
    expect([login.mock.calls.length, document.activeElement]).toEqual([3, find("#loginPassword")]);
  });

  it("stores the session securely and opens the account", async () => {
    const setProtectedValue = vi.fn(async () => {});
    // The stub is in place before the screen opens, since accounts() checks for the desktop
    // application at its start. Null means that no session is stored yet.
    vi.stubGlobal("dovenixDesktop", { getProtectedValue: vi.fn(async () => null), setProtectedValue });
    await openAccounts();
    server["login"] = () => ({ success: "true", token: "secret", hash: HASH });
    find<HTMLFormElement>(".loginView").requestSubmit();
    await vi.waitFor(() => expect(forward).toHaveBeenCalledWith(`/${HASH}`));
    // The session is written before the account opens, so no further waiting is needed after
    // forward() was called.
    expect(setProtectedValue).toHaveBeenCalledWith(expect.any(String), "secret");
    expect(JSON.stringify(localStorage)).not.toContain("secret");
  });
});

describe("choosing an account", () => {
  it("opens the selected one", async () => {
    await openAccounts(["Anna", "<b>Ben</b>"]);
    server["account_switch"] = () => ({ success: "true", hash: HASH });
    const row = find(".userRow:last-child");
    expect(row.querySelector(".name")?.textContent).toBe("<b>Ben</b>");
    row.click();
    // The chosen row stays highlighted for 200 ms before the account opens, so the call can't be
    // expected right after the click.
    await vi.waitFor(() => expect(forward).toHaveBeenCalledWith(`/${HASH}`));
    expect(callProcedure).toHaveBeenLastCalledWith("account_switch", { email: "<b>Ben</b>" }, expect.anything());
  });

  it("shows the others again with the reason if it can't be opened", async () => {
    await openAccounts(["Anna", "Ben"]);
    server["account_switch"] = offline;
    find(".userRow").click();
    // Checked without waiting, because the row must be marked as busy as soon as it is clicked,
    // before the request fails.
    expect(document.querySelectorAll(".loading, .fadeOut")).not.toHaveLength(0);
    await vi.waitFor(() => expect(textOf("#accountsNotice .fieldError")).toContain("could not be opened"));
    // Neither the busy state nor a leftover transform of the animation may remain, or the rows
    // would look unusable.
    expect(document.querySelectorAll(".loading, .fadeOut, .userRow[style*=transform]")).toHaveLength(0);
  });

  it("offers to reload the list if it couldn't be loaded, and signing in meanwhile", async () => {
    server["accounts_get"] = offline;
    await openAccounts();
    // A list that failed to load counts as empty, which opens the form, so the user isn't stuck
    // with the error.
    expect(isShown(".loginView")).toBe(true);
    server["accounts_get"] = () => ({ success: "true", users: [{ name: "Anna", email: "a", icon: "" }] });
    find("#retryAccounts").click();
    await vi.waitFor(() => expect(textOf(".userRow .name")).toBe("Anna"));
    // The second attempt succeeds, so the notice disappears together with its button.
    expect(find("#accountsNotice").hidden).toBe(true);
  });

  it("ignores actions that don't exist here", async () => {
    // The address ends with an action for the chosen account. The account is still switched on the
    // server, but a message takes the place of opening it.
    await openAccounts(["Anna"], "/accounts#account-edit");
    server["account_switch"] = () => ({ success: "true", hash: HASH });
    find(".userRow").click();
    await vi.waitFor(() => expect(textOf("#hard_message")).toBe("This account action is unavailable."));
    expect(forward).not.toHaveBeenCalled();
  });
});

it("opens the last account automatically, once per start and only in the desktop application", async () => {
  localStorage.setItem("last_access_hash", HASH);
  await openAccounts(["Anna"]);
  // Without the desktop application, the remembered account is ignored and the list is shown.
  expect(forward).not.toHaveBeenCalled();
  vi.stubGlobal("dovenixDesktop", { getProtectedValue: vi.fn(async () => null) });
  // Called directly on the existing markup, like a second visit of the screen in the same start of
  // the application.
  await accounts();
  expect(forward).toHaveBeenCalledWith(`/${HASH}`);
  await accounts();
  // The count stays at one: after the automatic opening, a return to this screen must let the user
  // choose.
  expect(forward).toHaveBeenCalledOnce();
});

it("offers other ways of signing in, and then returns to what requires the sign-in", async () => {
  await openAccounts();
  // Lists the visible ways by their links. The one for another browser is a button without an
  // address, so it is shown as "browser".
  const shown = () =>
    [...document.querySelectorAll(".otherWay")].flatMap((way) =>
      way.checkVisibility() ? [way.getAttribute("href") ?? "browser"] : [],
    );
  expect(shown()).toEqual(["/email-login", "/sign-in-options"]);
  resetPage();
  await openAccounts([], "/sign-in-options");
  expect([shown(), isShown("#loginRegisterTab")]).toEqual([
    ["/accounts", "/email-login", "/qr-scan", "browser"],
    false,
  ]);
  // The forms are hidden on this page, so the focus goes to the first way instead of a text field.
  expect(document.activeElement).toBe(find("#passwordOption"));
  find(".extensionAuthRow").click();
  expect(forward).toHaveBeenCalledWith("/browser-login");
  find("#emailLoginOption").click();
  // The button is busy for 1000 ms before the screen changes, which is as long as waitFor() waits
  // by default, hence the longer limit.
  await vi.waitFor(() => expect(forward).toHaveBeenLastCalledWith("/email-login"), 2000);
  resetPage();
  await openAccounts([], `/sign-in-options?return=${encodeURIComponent("/accounts#public-access")}`);
  // A return address replaces "/accounts" and is encoded into the e-mail link:
  // "/accounts#public-access" becomes "%2Faccounts%23public-access". The QR code is no longer
  // offered, since it couldn't lead back there.
  expect(shown()).toEqual(["/accounts#public-access", "/email-login?return=%2Faccounts%23public-access"]);
});

it("keeps the typed e-mail address when the user chooses another way", async () => {
  const textIn = (selector: string) => find<HTMLInputElement>(selector).value;
  // Like the router, which removes the screen before the link itself receives the click
  const follow = (selector: string) => {
    const leave = (event: Event) => {
      event.preventDefault();
      document.body.replaceChildren();
    };
    // In the capture phase, the body is reached before the link. So the link's own listener runs
    // when its screen has already left the document, and must still find the typed address.
    document.body.addEventListener("click", leave, { capture: true, once: true });
    find(selector).click();
  };
  await openAccounts();
  find<HTMLInputElement>("#loginEmail").value = "ada@example.org";
  find("#loginRegisterTab [value=register]").click();
  // Switching between the tabs copies the address from one form to the other.
  expect(textIn("#registerEmail")).toBe("ada@example.org");

  follow("#moreOptions");
  await openAccounts([], "/sign-in-options");
  // The address has to survive a page in between that shows no field for it.
  follow("#emailLoginOption");
  // The next replaceState() does nothing, so opening the e-mail screen can't change the address of
  // the test page with it.
  vi.spyOn(history, "replaceState").mockImplementationOnce(() => {});
  document.body.innerHTML = translateHtml(emailLoginMarkup);
  emailLogin();
  expect(textIn("#emailLoginEmail")).toBe("ada@example.org");

  await openAccounts();
  // The carried address was used up by the e-mail screen, so a later visit starts with an empty
  // field.
  expect(textIn("#loginEmail")).toBe("");
  find<HTMLInputElement>("#loginEmail").value = "ben@example.org";
  follow("#forgotPassword");
  document.body.innerHTML = translateHtml(forgotMarkup);
  forgot();
  expect(textIn("#forgotEmail")).toBe("ben@example.org");
  // Going back carries the address too, this time from the screen for a forgotten password to the
  // sign-in form.
  follow(".entranceBack");
  await openAccounts();
  expect(textIn("#loginEmail")).toBe("ben@example.org");
});

it("doesn't work inside another website", async () => {
  // Applies to one call only, so later tests run unframed again.
  vi.mocked(isFramed).mockReturnValueOnce(true);
  await openAccounts(["Anna"]);
  // The whole entrance is removed, and the missing requests show that the screen stopped before
  // loading accounts.
  expect([document.querySelector(".entrance"), textOf("#hard_message")]).toEqual([
    null,
    "Open this sign-in URL directly in your browser to continue.",
  ]);
  expect(callProcedure).not.toHaveBeenCalled();
});

it("leaves to a native host what the host does itself", async () => {
  // The host first declines to open the last account itself, so the screen goes on to load the
  // list.
  const host = { opensLastAccount: vi.fn(async () => false), select: vi.fn() };
  const recovery = { recover: vi.fn() };
  vi.stubGlobal("dovenixDesktop", { getProtectedValue: vi.fn(async () => null) });
  vi.stubGlobal("dovenixHostAccounts", host);
  vi.stubGlobal("dovenixIOSRecovery", recovery);
  localStorage.setItem("last_access_hash", HASH);
  server["accounts_get"] = offline;
  await openAccounts();
  // The list can't be loaded, but the host has its own recovery, so it is called once and the page
  // shows no notice beside it.
  expect([recovery.recover.mock.calls.length, isShown("#accountsNotice")]).toEqual([1, false]);
  host.opensLastAccount.mockResolvedValue(true);
  await accounts();
  // Now the host agrees: it is told the account, and the screen opens it. A single forward() in
  // total also proves that the first visit opened nothing.
  expect([host.select.mock.calls, vi.mocked(forward).mock.calls]).toEqual([[[HASH]], [[`/${HASH}`]]]);
});
