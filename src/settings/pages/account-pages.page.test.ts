import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { askToLogOutEverywhere } from "../../accounts/logout/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { forward } from "../../core/routing/router.ts";
import { answers, FIRST, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { installCipher } from "../../server/state/index.ts";
import { event, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { mountAccountForm } from "./account-form.ts";
import { mountAccountPicture } from "./account-picture.ts";
import { askToDeleteBookmarks } from "./delete-bookmarks.ts";

vi.mock(import("../../core/routing/router.ts"), async (original) => ({ ...(await original()), forward: vi.fn() }));

installPagePlugins();

let page: AbortController;
let body: HTMLElement;

const field = (name: string) => body.querySelector<HTMLInputElement>(`[name=${name}]`)!;
const dialogs = () => document.querySelectorAll(".promptWindowInner");
const bubble = () => document.querySelector(".infoBubble")?.textContent;
const notice = () => document.querySelector("#hard_message")?.textContent;
const posted = () => sent.map(({ fields: { account_request, request_id, sync, ...fields } }) => fields);
const answer = (answered: object) => answers.push(() => Response.json({ success: "true", ...answered }));
const saveButton = () => body.querySelector<HTMLButtonElement>("[type=submit]")!;

async function type(text: string): Promise<void> {
  await vi.waitFor(() => expect(document.activeElement?.matches(".promptWindowText")).toBe(true));
  (document.activeElement as HTMLInputElement).value = text;
  await userEvent.keyboard("{Enter}");
}

beforeEach(() => {
  startSyncTest();
  Object.assign(state, { name: "Ada", email: "ada@example.org", icon: "" });
  page = new AbortController();
  body = document.createElement("div");
  document.body.append(body);
  mountAccountForm(body, page.signal);
});
afterEach(() => {
  page.abort();
  leaveAccount();
  installCipher(undefined);
  document.body.dispatchEvent(new Event("unload"));
  document.body.replaceChildren();
  vi.restoreAllMocks();
  vi.mocked(forward).mockClear();
});

it("saves a name immediately, and nothing if nothing has changed", async () => {
  saveButton().click();
  field("name").value = "Ada L.";
  answer({ sync_id: 111, updateSync: [event(11, { table: "users", key: "name", value: "Ada L." })] });
  saveButton().click();
  expect([saveButton().disabled, dialogs().length]).toEqual([true, 0]);
  // The user continues before the server has answered.
  field("new_pass").value = "another";
  await vi.waitFor(() => expect(saveButton().textContent).toBe("Saved"));
  expect([field("name").value, field("new_pass").value]).toEqual(["Ada L.", "another"]);
  expect(posted()).toEqual([{ proc: "account", name: "Ada L." }]);
  expect(state.name).toBe("Ada L.");
  await vi.waitFor(() => expect(saveButton().disabled).toBe(false), 2000);
});

it("asks for the current password once, and until it is right", async () => {
  field("email").value = "ada@example.com";
  field("new_pass").value = "another password";
  saveButton().click();
  expect(dialogs()[0]?.textContent).toContain("when changing your email and password you");
  answer({ success: "false", failure: "Wrong", item: "pass" });
  await type("wrong");
  await vi.waitFor(() => expect(bubble()).toBe("Wrong"));
  expect([dialogs().length, field("new_pass").value]).toEqual([1, "another password"]);
  await type("right");
  await vi.waitFor(() => expect(dialogs()).toHaveLength(0));
  const changes = { proc: "account", email: "ada@example.com", new_pass: "another password" };
  expect(posted()).toEqual([
    { ...changes, pass: "wrong" },
    { ...changes, pass: "right" },
    // Revokes what the old session could still have authorized, before the user signs in with the new password.
    { proc: "sync", ping: "true" },
  ]);
  expect(field("new_pass").value).toBe("");
});

it("shows an error beside its field, and doesn't use the answer's text as a selector", async () => {
  field("email").value = "ada";
  saveButton().click();
  answer({ success: "false", failure: "No address", item: "email", settings: "true" });
  await type("right");
  await vi.waitFor(() => expect(bubble()).toBe("No address"));
  expect([dialogs().length, document.activeElement]).toEqual([0, field("email")]);

  field("email").value = state.email;
  field("name").value = "Bo";
  answer({ success: "false", error: "Not now", item: "<img src=x onerror=alert(1)>", settings: "true" });
  saveButton().click();
  await vi.waitFor(() => expect(notice()).toContain("could not be changed"));
  expect(saveButton()).toMatchObject({ disabled: false, textContent: "Save" });
});

it("repeats a request without an answer unchanged, because the old password may no longer be valid", async () => {
  field("new_pass").value = "another password";
  for (let time = 0; time < 2; time++) answers.push(() => Promise.reject(new TypeError("Failed to fetch")));
  saveButton().click();
  await type("right");
  await vi.waitFor(() => expect(notice()).toContain("try again"), 5000);
  document.body.click();
  await type("right");
  await vi.waitFor(() => expect(dialogs()).toHaveLength(0));
  const requests = sent.filter(({ fields }) => fields["proc"] === "account").map(({ fields }) => fields["request_id"]);
  expect([requests.length, new Set(requests).size]).toEqual([3, 1]);
});

it("adopts changes of other windows, but keeps what the user is typing", async () => {
  field("email").value = "typed";
  const events = [
    event(11, { table: "users", key: "name", value: "Theirs" }),
    event(12, { table: "users", key: "email", value: "theirs@example.org" }),
  ];
  await state.proc!.sync.generalUpdate!({ updateSync: events });
  expect([field("name").value, field("email").value]).toEqual(["Theirs", "typed"]);
});

it("shows a picture again if it can't be removed", async () => {
  state.icon = "me.png";
  mountAccountPicture(body, page.signal);
  const remove = body.querySelectorAll<HTMLElement>(".accountPicture button")[1]!;
  answers.push(async () => {
    await vi.waitFor(() => expect([state.icon, remove.hidden]).toEqual(["", true]));
    return Response.json({ success: "false" });
  });
  remove.click();
  await vi.waitFor(() => expect(notice()).toContain("could not be removed"));
  await vi.waitFor(() => expect([state.icon, remove.hidden]).toEqual(["me.png", false]));
});

it("deletes all bookmarks only while the phrase is correct", async () => {
  const confirm = async (text: string) => {
    askToDeleteBookmarks();
    await type(text);
  };
  await confirm("delete all bookmarks ");
  expect([dialogs().length, bubble()]).toEqual([1, expect.stringContaining("correctly")]);
  await userEvent.keyboard("{Escape}");

  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await confirm("Delete ALL bookmarks");
  await vi.waitFor(() => expect(notice()).toContain("could not be deleted"));
  expect(sent).toEqual([]);
  document.body.click();

  vi.spyOn(navigator, "onLine", "get").mockReturnValue(true);
  await confirm("Delete ALL bookmarks");
  await vi.waitFor(() => expect(notice()).toContain("have been deleted"));
  expect(posted()).toEqual([{ proc: "delete_all_bookmarks" }]);
});

it("leaves an account after signing out everywhere, even if its key can't be deleted, and says so", async () => {
  const forget = vi.fn(async () => false);
  installCipher({ forget } as never);
  state.key_check = "sealed";
  void askToLogOutEverywhere();
  document.querySelector<HTMLElement>(".promptWindowInner .primary")!.click();
  answer({ success: "false", failure: "Wrong", item: "pass" });
  await type("wrong");
  await vi.waitFor(() => expect(bubble()).toBe("Wrong"));
  expect(forward).not.toHaveBeenCalled();
  answer({ revoked_count: 2 });
  await type("right");
  await vi.waitFor(() => expect(forward).toHaveBeenCalledWith("/accounts"));
  expect(forget).toHaveBeenCalledWith(FIRST);
  expect(notice()).toContain("could not remove your account’s key");
});
