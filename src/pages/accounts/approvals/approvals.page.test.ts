/*
 * Runs the accounts page through approvals of sign-ins and through access requests, with the
 * server replaced by two fakes. Procedures of the page are answered by handlers in `server`, while
 * the approval and access requests take their answers from a queue and are recorded in `posted`. A
 * test therefore queues an answer before the click that sends the request. The outcome appears
 * asynchronously, so the tests wait for its title before they compare what was sent.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { forward } from "../../../core/routing/router.ts";
import { callProcedure } from "../../../server/requests/call.ts";
import { request } from "../../../server/requests/request.ts";
import { savePublicAccessRequest } from "../../../sharing/index.ts";
import { find, HASH, isShown, openAccounts, resetPage, server, textOf } from "../testing/accounts-fixture.ts";

// Keeps the rest of the router and replaces just `forward`, so a test can tell whether the page
// tried to navigate. Vitest hoists these mocks above the imports, so the page already loads with
// them.
vi.mock(import("../../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));
vi.mock(import("../../../server/requests/call.ts"), async (original) => ({
  ...(await original()),
  callProcedure: vi.fn(),
}));
vi.mock(import("../../../server/requests/request.ts"), async (original) => ({
  ...(await original()),
  request: vi.fn(),
}));
vi.mock(import("../../../core/routing/is-framed.ts"), () => ({ isFramed: () => false }));

const ID = "i".repeat(43);
const extension = `/accounts#extension-auth/${ID}`;

/** The requests for the approval, and their answers in order */
const posted: [string, string][] = [];
/**
 * Each request takes one answer from the front. A number stands for a failure with that HTTP
 * status, anything else for a successful answer.
 */
let answers: unknown[];

const outcome = () => [".extensionAuthApprovalTitle", ".extensionAuthApprovalMessage"].map(textOf);

// The status request made on opening takes the first answer, so by default the approval is pending
// and the accounts stay visible.
beforeEach(() => {
  resetPage();
  posted.length = 0;
  answers = [{ pending: "true" }];
  // The handler is looked up at the time of the call, so a test can still add or replace one after
  // the page has opened.
  vi.mocked(callProcedure).mockImplementation(async (name, post) => server[name]!({ ...post }) as never);
  vi.mocked(request).mockImplementation(async ({ json, post, success, failure, url }) => {
    // The fields keep the order in which the code wrote them, so the expected strings below depend
    // on that order too.
    posted.push([new URL(url!).pathname, new URLSearchParams(post as Record<string, string>).toString()]);
    const answer = answers.shift();
    // Callers that didn't ask for JSON get the answer as text. The callbacks are awaited, so the
    // request isn't over before they are.
    if (typeof answer === "number") await failure?.(null, answer);
    else await success?.((json ? answer : JSON.stringify(answer)) as never);
    return undefined;
  });
});

// The hotkey arrives encoded: `Ctrl%2BShift%2BK` is `Ctrl+Shift+K`, which the outcome shows as
// `Ctrl + Shift + K`.
it("approves for the selected account, but only after the user has confirmed that they expect it", async () => {
  await openAccounts(["Anna", "Ben"], `${extension}?origin=desktop&hotkey=Ctrl%2BShift%2BK`);
  expect(textOf(".extensionAuthSelectText")).toContain("Dovenix desktop app");
  find(".userRow").click();
  const box = find<HTMLInputElement>(".extensionAuthSelectConfirm input");
  // The first click must send nothing: the one recorded request is the status check. Instead the
  // checkbox gets the focus and its label shakes.
  expect([posted.length, document.activeElement === box, find("label.shake") !== null]).toEqual([1, true, true]);
  box.checked = true;
  answers.push({ success: "true", approved: "true" });
  find(".userRow:last-child").click();
  await vi.waitFor(() => expect(outcome()[0]).toBe("Login approved"));
  expect(posted).toEqual([
    ["/accounts", `request=${ID}&proc=extension_auth_status`],
    ["/accounts", `request=${ID}&confirm=1&email=Ben&proc=extension_auth_approve`],
  ]);
  expect([textOf(".extensionAuthShortcutValue"), isShown("#accountsList")]).toEqual(["Ctrl + Shift + K", false]);
});

// Unlike the extension, a program is recognised by its path, so the fields contain no `proc`.
it("sends the approvals of programs to their own addresses", async () => {
  await openAccounts(["Anna"], `/accounts#cli-auth/${ID}`);
  find<HTMLInputElement>(".extensionAuthSelectConfirm input").checked = true;
  answers.push({ approved: "true" });
  find(".userRow").click();
  await vi.waitFor(() => expect(outcome()[0]).toBe("Command line connected"));
  expect(posted).toEqual([
    ["/cli/auth-status", `request=${ID}`],
    ["/cli/auth-approve", `request=${ID}&confirm=1&email=Anna`],
  ]);
});

// In each case the first status answer already settles the matter, so the outcome replaces the
// list. A closed request gives the advice to start again as details, while a failed one describes
// the error there.
it.each([
  ["was already approved", { approved: "true" }, "Login approved", ""],
  ["has expired", { failure: "approval_closed" }, "Browser login was not approved", "Start the login again"],
  ["can't be loaded", 500, "Browser login was not approved", "Approval request failed. HTTP 500."],
])("shows no accounts for a request that %s", async (_case, answer, title, details) => {
  answers = [answer];
  await openAccounts(["Anna"], extension);
  expect([outcome()[0], isShown("#accountsList")]).toEqual([title, false]);
  expect(textOf(".extensionAuthApprovalDetails")).toContain(details);
});

it("continues after a sign-in, which starts with the same confirmation", async () => {
  // In order: the status check, the approval after the first confirmed sign-in, and the approval
  // after the second.
  answers = [{ login_required: "true" }, { login_required: "true" }, { success: "true" }];
  await openAccounts([], extension);
  server["login"] = () => ({ success: "true", token: "", hash: HASH, name: "Anna", email: "Anna", icon: "" });
  const submit = () => find<HTMLFormElement>(".loginView").requestSubmit();
  submit();
  // The unconfirmed submit hasn't added a call, so no sign-in is attempted before the box is
  // ticked.
  expect(callProcedure).toHaveBeenCalledOnce();
  find<HTMLInputElement>(".extensionAuthSelectConfirm input").checked = true;
  submit();
  await vi.waitFor(() => expect(find(".loginView .primary").ariaBusy).toBeNull());
  // Two requests so far, status and one approval. The answer `login_required` brings the visitor
  // back to the form instead of ending in a refusal.
  expect([posted.length, isShown(".loginView")]).toEqual([2, true]);
  submit();
  await vi.waitFor(() => expect(outcome()[0]).toBe("Login approved"));
  expect(forward).not.toHaveBeenCalled();
});

it("asks for the code of a sign-in before approving anything", async () => {
  const waits = { name: "Anna", email: "Anna", icon: "", confirm_email: "true" };
  server["accounts_get"] = () => ({ success: "true", users: [waits] });
  server["account_switch"] = () => ({ success: "true", hash: HASH, confirm_email: "true" });
  server["login_code_send"] = () => ({ success: "true" });
  await openAccounts([], extension);
  find<HTMLInputElement>(".extensionAuthSelectConfirm input").checked = true;
  find(".userRow").click();
  await vi.waitFor(() => expect(isShown(".enterCode")).toBe(true));
  find(".leaveCode").click();
  await vi.waitFor(() => expect(document.querySelector(".enterCode")).toBeNull());
  // Leaving the code view must not approve: only the status check has been sent.
  expect(posted).toHaveLength(1);
  // Now the account counts as signed in without entering a code, so the same click goes on to the
  // approval.
  server["login_code_send"] = () => ({ success: "true", signed_in: "true" });
  answers.push({ success: "true" });
  find(".userRow").click();
  await vi.waitFor(() => expect(outcome()[0]).toBe("Login approved"));
  expect(vi.mocked(callProcedure).mock.calls.at(-1)![2]?.url).toContain(`/bookmarks/index/acc/${HASH}`);
});

it("shows the accounts again if the selected one can't be used", async () => {
  await openAccounts(["Anna", "Ben"], extension);
  const box = find<HTMLInputElement>(".extensionAuthSelectConfirm input");
  box.checked = true;
  answers.push(503);
  find(".userRow").click();
  // The 503 fails the approval. Choosing again must bring back a usable list: no row is left busy,
  // and the box is unticked, so the next attempt needs a new confirmation.
  await vi.waitFor(() => expect(outcome()[0]).toBe("Browser login was not approved"));
  find(".extensionAuthChooseAgain").click();
  expect([isShown(".userRow"), box.checked, document.querySelectorAll(".loading, .fadeOut").length]).toEqual([
    true,
    false,
    0,
  ]);
});

it("sends the request for access to a public collection, if there is one", async () => {
  await openAccounts(["Anna"], "/accounts#public-access");
  expect(outcome()[0]).toBe("Access request unavailable");
  resetPage();
  await savePublicAccessRequest({ apiUrl: "https://server.test/w/ab12", returnUrl: "/w/ab12", role: "read" });
  await openAccounts(["Anna"], "/accounts#public-access");
  expect([textOf(".extensionAuthSelectEyebrow"), isShown(".extensionAuthSelectConfirm")]).toEqual([
    "Restricted public Collection",
    false,
  ]);
  answers = [{ requests_closed: "true" }, { success: "true" }];
  const ask = () => find(".userRow").click();
  ask();
  await vi.waitFor(() => expect(outcome()[0]).toBe("Access requests are closed"));
  // The refusal leaves the stored request in place, which lets the second click send it again.
  // Success then removes it.
  expect(localStorage).toHaveLength(1);
  ask();
  await vi.waitFor(() => expect(outcome()[0]).toBe("Access requested"));
  expect(posted.at(-1)).toEqual(["/w/ab12", "proc=web_feed_request_access&role=read&email=Anna"]);
  expect(localStorage).toHaveLength(0);
});
