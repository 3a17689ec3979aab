import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { insertItem, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import type { RowDocument } from "../../../shared/protocol/index.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { type Cipher, installCipher, readUnsavedTexts, storeUnsaved, unsavedCount } from "../../server/state/index.ts";
import { item, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { ContinuousDocumentView } from "../panel/index.ts";
import { followOpenDocuments, mountTextDocument, restoreUnsavedDocumentChanges } from "./index.ts";

/** The server answers with a document, which others may edit unless `isShared` is false. */
function answer(revision: number, text: string, isShared = true): void {
  const parts = [{ id: "text", text, checked: false, end: true }];
  const rows = [{ id: "r", sectionId: "s", revision, body: JSON.stringify({ type: "paragraph", parts }) }];
  const rest = { stack_id: 50, format: 2, ete_index: 0, structure_revision: 1, value: `${revision}` } as const;
  const shared = isShared ? { collaboration: true as const } : {};
  const document: RowDocument = { nickname: "Plan", revision, rows, order: ["r"], ...shared, ...rest };
  answers.push(() => Response.json({ success: "true", document }));
}

async function open(isShared?: boolean) {
  const body = document.createElement("div");
  document.body.append(body);
  answer(1, "Bread", isShared);
  const makeView = (options: ConstructorParameters<typeof ContinuousDocumentView>[0]) =>
    new ContinuousDocumentView(options);
  const opened = await mountTextDocument(body, state.stack[1]![50]![0], { makeView });
  return { opened: opened!, core: (opened!.view as ContinuousDocumentView).core };
}

let visit: AbortController;

beforeEach(() => {
  startSyncTest();
  insertItem(state.stack, item(50, 1, 5, TEXT_DOCUMENT), "end");
  visit = new AbortController();
  followOpenDocuments(visit.signal);
  installCipher({ sealForDevice: async (text) => btoa(text), openFromDevice: async (text) => atob(text) } as Cipher);
});

afterEach(() => {
  visit.abort();
  leaveAccount();
  installCipher(undefined);
});

it("keeps unsaved text of a shared document when the user is signed out, until it is opened again", async () => {
  const { core, opened } = await open();
  const words = { text: "Bread and butter" };
  core.commit({ ...core.value, sections: core.value.sections.map((section) => ({ ...section, ...words })) });
  await storeUnsaved();
  expect([unsavedCount(), unsavedCount({ withKept: true })]).toEqual([0, 1]);
  opened.end();

  // The next page has no locks yet.
  answer(1, "Bread");
  await restoreUnsavedDocumentChanges();
  const next = await open();
  const saves = sent.filter(({ fields }) => fields["proc"] === "text_save");
  expect([next.core.value.sections[0], saves]).toEqual([expect.objectContaining(words), []]);
  answer(2, words.text);
  expect(await next.opened.flush()).toBe(true);
  expect(await readUnsavedTexts("document")).toEqual([]);
});

it("shows what an earlier page has left in a document that is open already", async () => {
  const { core, opened } = await open(false);
  const words = { text: "Bread and butter" };
  core.commit({ ...core.value, sections: core.value.sections.map((section) => ({ ...section, ...words })) });
  await opened.keep();
  opened.end();

  const next = await open(false);
  const lose = () => Promise.reject(new TypeError("Failed to fetch"));
  answer(1, "Bread", false);
  answers.push(lose);
  // The lock of the ended page is released a moment later.
  await expect.poll(() => restoreUnsavedDocumentChanges().then(() => answers)).toEqual([]);
  expect([unsavedCount(), unsavedCount({ withKept: true })]).toEqual([0, 1]);
  answer(1, "Bread", false);
  for (let times = 0; times < 3; times++) answer(2, words.text, false);
  window.dispatchEvent(new Event("online"));
  await expect.poll(() => next.core.value.sections[0]).toMatchObject(words);
  expect(await readUnsavedTexts("document")).toEqual([]);
});

it("keeps unsaved text on the device while the server can't be reached, until the user discards it when closing the application", async () => {
  const { core, opened } = await open(false);
  core.commit({ ...core.value, title: "Shopping" });
  const { promise, reject } = Promise.withResolvers<Response>();
  answers.push(() => promise);
  const isSaved = opened.flush();
  await expect.poll(() => readUnsavedTexts("document")).toHaveLength(1);
  // A lost connection is only reported much later.
  expect(await Promise.race([isSaved, "no answer"])).toBe("no answer");
  reject(new TypeError("Failed to fetch"));
  expect(await isSaved).toBe(false);
  expect(unsavedCount()).toBe(1);
  // Another window that opens now doesn't save the text, because this one will.
  await restoreUnsavedDocumentChanges();
  expect(sent.filter(({ fields }) => fields["proc"] === "text_load")).toHaveLength(1);
  const isTouched = vi.spyOn(UserActivation.prototype, "hasBeenActive", "get").mockReturnValue(true);
  const end = (...events: string[]) => {
    for (const event of events) window.dispatchEvent(new Event(event));
  };
  // Phones close pages without asking. Other browsers only ask whether to leave the page.
  end("pagehide");
  end("beforeunload", "pagehide");
  expect(unsavedCount()).toBe(1);
  vi.stubGlobal("dovenixDesktop", {});
  // No question is asked if the user hasn't interacted with the page.
  isTouched.mockReturnValue(false);
  end("beforeunload", "pagehide");
  expect(unsavedCount()).toBe(1);
  isTouched.mockReturnValue(true);
  // No question is asked if everything may wait on the device, even if the user types until the page is gone.
  await opened.keep();
  end("beforeunload");
  core.commit({ ...core.value, title: "Shopping list" });
  end("pagehide");
  expect(unsavedCount()).toBe(1);
  end("beforeunload", "pagehide");
  await expect.poll(() => readUnsavedTexts("document")).toEqual([]);
  isTouched.mockRestore();
  vi.unstubAllGlobals();
});

it("keeps text on the device while the user types without a pause", async () => {
  const { core, opened } = await open(false);
  const isKept = async () => {
    core.commit({ ...core.value, title: `${core.value.title}a` });
    return (await readUnsavedTexts("document")).length > 0;
  };
  await expect.poll(isKept, { interval: 100, timeout: 5000 }).toBe(true);
  expect(sent.filter(({ fields }) => fields["proc"] === "text_save")).toEqual([]);
  answer(2, "Bread", false);
  expect(await opened.flush()).toBe(true);
  await expect.poll(() => readUnsavedTexts("document")).toEqual([]);
});

it("saves immediately when the page is hidden, and keeps the text on the device until then", async () => {
  const { core } = await open(false);
  core.commit({ ...core.value, title: "Shopping" });
  const { promise, resolve } = Promise.withResolvers<void>();
  answer(2, "Bread", false);
  const reply = answers.pop()!;
  answers.push((...request) => promise.then(() => reply(...request)));
  const isHidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  document.dispatchEvent(new Event("visibilitychange"));
  isHidden.mockRestore();
  await expect.poll(() => sent.at(-1)?.fields["proc"], { timeout: 300 }).toBe("text_save");
  expect(await readUnsavedTexts("document")).toHaveLength(1);
  resolve();
  await expect.poll(() => readUnsavedTexts("document")).toEqual([]);
});

it.each([
  ["the next page", false],
  ["the next page that opens a shared document", true],
])("repeats a save without an answer from %s, so that no words are there twice", async (_, isShared) => {
  const { core, opened } = await open(isShared);
  const words = { text: "Bread and butter" };
  core.commit({ ...core.value, sections: core.value.sections.map((section) => ({ ...section, ...words })) });
  answers.push(() => Promise.reject(new TypeError("Failed to fetch")));
  expect(await opened.flush()).toBe(false);
  await expect.poll(() => readUnsavedTexts("document")).toHaveLength(1);
  opened.end();

  // It has arrived, and others have written since.
  const text = "Bread or rolls and butter";
  for (let times = 0; times < 3; times++) answer(3, text, isShared);
  if (isShared) {
    const next = await open(isShared);
    expect(next.core.value.sections[0]).toMatchObject({ text });
    await next.opened.flush();
  }
  await expect.poll(() => restoreUnsavedDocumentChanges().then(() => readUnsavedTexts("document"))).toEqual([]);
  const saves = sent.filter(({ fields }) => fields["proc"] === "text_save").map(({ fields }) => fields["request_id"]);
  expect(new Set(saves).size).toBe(1);
  expect(saves.length).toBeGreaterThan(1);
});
