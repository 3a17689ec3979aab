import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { installPagePlugins } from "../core/page-plugins/index.ts";
import { forgetFolderLocations } from "../details/view/index.ts";
import { answers, leaveAccount, openAccount, SECOND, sent } from "../server/requests/account-fixture.ts";
import { type Cipher, installCipher } from "../server/state/index.ts";
import { event, idsIn, item, startSyncTest, state } from "../server/sync/sync-fixture.ts";
import { installAddHelper } from "./add-helper.ts";
import { addHelperHooks } from "./add-helper-hooks.ts";

installPagePlugins();
startSyncTest();
const helper = installAddHelper();

const PAGE = {
  success: "true",
  complete: "true",
  title: "Green tea",
  description: "How to brew it",
  keywords: "",
  wordcloud: "tea brewing",
  icon: "",
};

const find = <Kind extends HTMLElement>(selector: string) => document.querySelector<Kind>(`#add-helper ${selector}`)!;
const input = (name: string) => find<HTMLInputElement>(`[name=${name}]`);
const page = () => document.querySelector<HTMLElement>("#add-helper")?.dataset["page"];
const stored = () => Object.entries(localStorage).filter(([key]) => key.endsWith("_draft_"));
const posted = (proc: string) => sent.filter(({ fields }) => fields["proc"] === proc).map(({ fields }) => fields);

function type(name: string, text: string): void {
  const field = input(name);
  field.focus();
  field.value = text;
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

function press(target: Element, key: string, more: KeyboardEventInit = {}): void {
  target.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...more }));
}

function answerAdd(id: number): void {
  const record = item(id, 0, 3);
  const add = { event_action: "add", key: "order_id", value: 3, stack_id: id, parent_id: 0, stack: { ...record } };
  answers.push(() => Response.json({ success: "true", ...record, sync_id: 111, updateSync: [event(11, add)] }));
}

beforeEach(() => {
  document.body.innerHTML = "<button id='addBookmark'></button>";
  document.body.classList.add("reducedMotion");
  localStorage.clear();
  startSyncTest();
  Object.assign(state, { intParent: 0, loaded: true });
  forgetFolderLocations();
});

afterEach(() => {
  leaveAccount();
  installCipher(undefined);
  vi.restoreAllMocks();
});

it("adopts the data of the web page without overwriting the user's own text", async () => {
  await helper.open();
  answers.push(() => Response.json(PAGE));
  type("url", "tea.example/green");
  expect(input("title").value).toBe("Tea");
  await vi.waitFor(() => expect(page()).toBe("link-details"), 3000);
  expect([input("url").value, input("title").value]).toEqual(["https://tea.example/green", "Green tea"]);

  type("title", "Mine");
  answers.push(() => Response.json({ ...PAGE, title: "Black tea", description: "Longer" }));
  type("url", "https://tea.example/black");
  expect(input("description").value).toBe("");
  await vi.waitFor(() => expect(input("description").value).toBe("Longer"), 3000);
  expect(input("title").value).toBe("Mine");
  expect(posted("proxy_details")).toHaveLength(2);

  // Texts that arrive while "Save" is being pressed don't move the button, but are saved.
  find(".add-helper-save").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  answers.push(() => Response.json({ ...PAGE, description: "Short" }));
  type("url", "https://tea.example/white");
  await vi.waitFor(() => expect(posted("proxy_details")).toHaveLength(3), 3000);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(input("description").value).toBe("");
  answerAdd(15);
  find(".add-helper-save").click();
  await vi.waitFor(() => expect(posted("new")).toMatchObject([{ nickname: "Mine", description: "Short" }]));
});

it("keeps the caret at its character when the address is completed", async () => {
  await helper.open();
  type("url", "example.org/tea");
  input("url").setSelectionRange(3, 3);
  press(input("url"), "Enter", { repeat: true });
  expect(page()).toBe("address");
  press(input("url"), "Enter");
  expect([page(), input("url").value, input("url").selectionStart]).toEqual([
    "link-details",
    "https://example.org/tea",
    11,
  ]);
});

it("stores a draft only for its own account, and only if it contains anything worth keeping", async () => {
  await helper.open();
  helper.close();
  expect(stored()).toEqual([]);

  await helper.open();
  type("url", "two words");
  press(input("url"), "Enter");
  expect([page(), input("url").classList.contains("invalid")]).toEqual(["address", true]);
  const said = document.querySelector("#add-helper [role=status]")!.textContent;
  expect(said).toBe("Enter an address that can be opened.");
  press(input("url"), "Escape");
  expect([helper.isOpen, document.activeElement?.id]).toEqual([false, "addBookmark"]);
  await helper.open();
  // Another address replaces it.
  expect([input("url").value, getSelection()!.toString()]).toEqual(["two words", "two words"]);

  leaveAccount();
  expect(document.querySelector("#add-helper")).toBeNull();
  openAccount(SECOND);
  await helper.open();
  expect(input("url").value).toBe("");
});

it("encrypts the draft of an encrypted account, and stores none without a key", async () => {
  state.key_check = "check";
  const edit = async (notes: string) => {
    await helper.open({ initialDraft: { url: "https://example.org" }, skipUrlEntry: true });
    type("notes", notes);
    helper.close();
    await helper.open();
    return input("notes").value;
  };
  expect([await edit("Secret"), stored()]).toEqual(["", []]);
  helper.close();
  const sealForDevice = async (text: string) => btoa(text);
  installCipher({ sealForDevice, openFromDevice: async (text) => atob(text) } as Cipher);
  expect(await edit("Secret")).toBe("Secret");
  expect(JSON.stringify(stored())).not.toContain("Secret");
});

it("saves once: fails immediately without a connection, locks the form, and repeats a request without an answer", async () => {
  await helper.open({ initialDraft: { url: "https://example.org/tea", title: "Tea" } });
  const save = () => find<HTMLButtonElement>(".add-helper-save").click();
  const form = () => find<HTMLFormElement>("form");
  type("title", " ");
  save();
  await vi.waitFor(() => expect(find(".add-helper-error").textContent).not.toBe(""));
  type("url", "https://example.org/green");
  type("title", "Tea");

  const onLine = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  save();
  await vi.waitFor(() => expect(document.querySelector("#hard_message")).not.toBeNull());
  expect([form().inert, posted("new").length, document.activeElement]).toEqual([false, 0, input("title")]);
  onLine.mockRestore();

  const lose = () => Promise.reject(new TypeError("The connection dropped."));
  answers.push(lose, lose);
  save();
  expect(form().inert).toBe(true);
  helper.close();
  expect(helper.isOpen).toBe(true);
  await vi.waitFor(() => expect(form().inert).toBe(false), 5000);

  // Checks whether the bookmark was added anyway.
  await vi.waitFor(() => expect(posted("sync")).toHaveLength(1));
  // The texts of the web page would change the request.
  await new Promise((resolve) => setTimeout(resolve, 1300));
  expect(posted("proxy_details")).toEqual([]);
  answerAdd(15);
  save();
  await vi.waitFor(() => expect(helper.isOpen).toBe(false), 5000);
  expect(new Set(posted("new").map((fields) => fields["request_id"])).size).toBe(1);
  expect(idsIn(0)).toEqual([1, 2, 15]);
  await vi.waitFor(() => expect(stored()).toEqual([]));
});

it("still reads the web page if the server has refused the bookmark", async () => {
  await helper.open({ initialDraft: { url: "https://tea.example/green" }, skipUrlEntry: true });
  answers.push(
    () => Response.json({ success: "false" }),
    () => Response.json(PAGE),
  );
  find(".add-helper-save").click();
  await vi.waitFor(() => expect(input("title").value).toBe("Green tea"), 3000);
});

it("waits for the whole tree, and keeps the draft in its folder until that is deleted elsewhere", async () => {
  await helper.open({ initialDraft: { url: "https://example.org", parentId: 3 }, skipUrlEntry: true });
  helper.close();
  const { stack } = state;
  Object.assign(state, { loaded: false, stack: { 0: stack[0] } });
  const opening = helper.open();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(helper.isOpen).toBe(false);
  Object.assign(state, { loaded: true, stack });
  helper.followFolders();
  await opening;
  const navigator = find<HTMLElementTagNameMap["dovenix-folder-navigator"]>("dovenix-folder-navigator");
  expect(navigator.selectedFolderId).toBe(3);

  Object.assign(state, { stack: { 0: stack[0], 1: stack[1] } });
  helper.followFolders();
  expect(navigator.selectedFolderId).toBe(2);
  expect(navigator.closest<HTMLElement>(".linkDetailsLocation")!.dataset["folderId"]).toBe("2");
});

it("requests folder suggestions once for each relevant change, and sets its reminder when it is saved", async () => {
  const asked: (string | undefined)[][] = [];
  const setReminder = vi.fn(async () => {});
  addHelperHooks.setReminder = setReminder;
  addHelperHooks.folderIndex = {
    prepare() {},
    start() {},
    createRequestHandler: () => async (request) => {
      asked.push([request.draft?.title, request.draft?.parentFolderName]);
      return { existingFolders: [], newFolders: [], catalogAvailable: false };
    },
    subscribe: () => () => {},
  };
  const reminder = { remindAt: new Date(Date.now() + 60_000).toISOString(), note: "Kettle" };
  // Code has no web page to wait for.
  await helper.open({ initialDraft: { url: "javascript:tea()", title: "Tea", parentId: 3, reminder } });
  await vi.waitFor(() => expect(asked).toEqual([["Tea", "Item 3"]]));
  type("notes", "Green");
  input("notes").dispatchEvent(new Event("change"));
  type("title", "Tea time");
  input("title").dispatchEvent(new Event("change"));
  await vi.waitFor(() => expect(asked.slice(1)).toEqual([["Tea time", "Item 3"]]));

  answerAdd(15);
  find<HTMLButtonElement>(".add-helper-save").click();
  await vi.waitFor(() => expect(setReminder).toHaveBeenCalledWith({ ...reminder, stackId: 15, label: "Tea time" }));
  delete addHelperHooks.folderIndex;
  delete addHelperHooks.setReminder;
});

it("says if the time of a reminder had passed when the bookmark was saved", async () => {
  const setReminder = vi.fn(async () => {});
  addHelperHooks.setReminder = setReminder;
  const reminder = { remindAt: new Date(Date.now() - 60_000).toISOString(), note: "" };
  await helper.open({ initialDraft: { url: "javascript:tea()", title: "Tea", reminder } });
  answerAdd(15);
  find<HTMLButtonElement>(".add-helper-save").click();
  await vi.waitFor(() => expect(document.querySelector(".actionNotice")?.textContent).toContain("had passed"));
  expect(setReminder).not.toHaveBeenCalled();
  delete addHelperHooks.setReminder;
});
