/** Open documents and their requests. The test replaces the account server. */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { insertItem, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import type { RowDocument, SealedDocumentPatch } from "../../../shared/protocol/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { answers, leaveAccount, sent } from "../../server/requests/account-fixture.ts";
import { type Cipher, installCipher, unsavedCount } from "../../server/state/index.ts";
import { event, item, startSyncTest, state } from "../../server/sync/sync-fixture.ts";
import { ContinuousDocumentView } from "../panel/index.ts";
import { convertTextContent, type DocumentViewOptions, followOpenDocuments, mountTextDocument } from "./index.ts";

installPagePlugins();

let visit: AbortController;

beforeEach(() => {
  startSyncTest();
  state.ete_index = 0;
  insertItem(state.stack, item(50, 1, 5, TEXT_DOCUMENT), "end");
  visit = new AbortController();
  followOpenDocuments(visit.signal);
  document.body.replaceChildren();
});

afterEach(() => {
  visit.abort();
  leaveAccount();
  installCipher(undefined);
  vi.restoreAllMocks();
});

const payload = (text: string) =>
  JSON.stringify({ type: "paragraph", parts: [{ id: "text", text, checked: false, end: true }] });

/** A document with these paragraphs */
function stored(revision: number, texts: readonly string[], more: Partial<RowDocument> = {}): RowDocument {
  const rows = texts.map((text, index) => ({ id: `r${index}`, sectionId: `s${index}`, revision, body: payload(text) }));
  const order = rows.map(({ id }) => id);
  const rest = { stack_id: 50, format: 2, ete_index: 0, structure_revision: 1, value: `${revision}` } as const;
  return { nickname: "Plan", revision, rows, order, ...rest, ...more };
}

const answer = (document: RowDocument) => () => Response.json({ success: "true", document });
const refuse = (code: string, error?: string) => () => Response.json({ success: "false", code, error });
const lose = () => Promise.reject(new TypeError("The connection dropped."));
const saves = () => sent.filter(({ fields }) => fields["proc"] === "text_save").map(({ fields }) => fields);
const notice = () => document.querySelector("#hard_message_backdrop.show");
const patchOf = ({ chunks }: Record<string, string>) => JSON.parse(chunks!) as SealedDocumentPatch;

async function open(document_ = stored(1, ["One", "Two"])) {
  const body = document.createElement("div");
  document.body.append(body);
  if (!answers.length) answers.push(answer(document_));
  const opened = await mountTextDocument(body, state.stack[1]![50]![0], {
    makeView: (options) => new ContinuousDocumentView(options),
  });
  const { core } = opened!.view as ContinuousDocumentView;
  const write = (index: number, text: string) => {
    const sections = core.value.sections.map((section, at) =>
      at === index && "text" in section ? { ...section, text } : section,
    );
    core.commit({ title: core.value.title, sections });
  };
  return {
    opened: opened!,
    write,
    texts: () => core.value.sections.map((section) => "text" in section && section.text),
  };
}

it("sends one row for one letter, the same save again without an answer, and a new one after a conflict", async () => {
  const { opened, texts, write } = await open(
    stored(
      1,
      Array.from({ length: 2000 }, (_, index) => `Line ${index}`),
    ),
  );
  write(1000, "Line 1000!");
  answers.push(lose);
  expect(await opened.flush()).toBe(false);
  expect([notice(), document.body.textContent]).toEqual([null, expect.stringContaining("Not saved.")]);
  write(1001, "Line 1001!");
  answers.push(refuse("document_conflict"));
  const lines = Array.from({ length: 2000 }, (_, index) => (index ? `Line ${index}` : "Theirs"));
  answers.push(answer(stored(2, lines)));
  answers.push(answer(stored(3, lines.with(1000, "Line 1000!").with(1001, "Line 1001!"))));
  expect(await opened.flush()).toBe(true);
  expect(notice()).toBeNull();
  const [first, again, merged] = saves() as [Record<string, string>, Record<string, string>, Record<string, string>];
  expect(patchOf(first).sections.map(({ upsert }) => upsert.length)).toEqual([1]);
  expect(again).toEqual(first);
  expect(merged["request_id"]).not.toBe(first["request_id"]);
  expect(patchOf(merged).sections.map(({ id }) => id)).toEqual(["s1000", "s1001"]);
  expect([texts()[0], texts()[1000], texts()[1001]]).toEqual(["Theirs", "Line 1000!", "Line 1001!"]);
});

it("shows what was saved while the document was loading", async () => {
  const load = async () => {
    const edit = { event_action: "edit", stack_id: 50, key: "value", value: "2" };
    await state.proc.sync.generalUpdate!({ updateSync: [event(11, edit)] });
    return answer(stored(1, ["One", "Two"]))();
  };
  answers.push(load, answer(stored(2, ["One", "Three"])));
  const { opened } = await open();
  await vi.waitFor(() => expect(opened.value!.sections[1]).toMatchObject({ text: "Three" }));
});

it("encrypts all texts of a save with one key, and sends no plain text", async () => {
  const seal = async (values: readonly unknown[]) => ({ values: values.map((text) => btoa(`${text}`)), ete_index: 3 });
  const openAll = async (values: readonly string[]) => values.map((text) => atob(text));
  installCipher({ seal, open: openAll } as unknown as Cipher);
  Object.assign(state, { key_check: "check", ete_index: 3 });
  const sealed = (document: RowDocument): RowDocument => ({
    ...document,
    ete_index: 3,
    nickname: btoa(document.nickname),
    rows: document.rows.map((row) => ({ ...row, body: btoa(row.body) })),
  });
  const { opened, write } = await open(sealed(stored(1, ["One", "Two"])));
  write(0, "Secret");
  answers.push(answer(sealed(stored(2, ["Secret", "Two"]))));
  expect(await opened.flush()).toBe(true);
  const [save] = saves();
  expect(save).toMatchObject({ ete_index: "3" });
  expect(save!["chunks"]).not.toContain("Secret");
  expect(save!["chunks"]).toContain(btoa(payload("Secret")));

  answers.push(answer(sealed(stored(2, ["Secret"]))));
  const content = { revision: 2, ete_index: 3, chunks: [{ id: "r0", body: btoa(payload("Secret")) }] };
  expect(await convertTextContent(opened.stack)).toEqual({ nickname: btoa("Plan"), content });
});

it("keeps unsaved text of a closed panel, and asks before another one opens the document without it", async () => {
  const { opened, write } = await open();
  write(0, "Unsaved");
  const network = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  window.dispatchEvent(new Event("offline"));
  await opened.detach();
  expect([notice(), unsavedCount()]).toEqual([null, 1]);
  // With a network, the server is expected to answer.
  network.mockRestore();
  answers.push(lose);
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(notice()?.textContent).toContain("Changes could not be saved."));

  answers.push(lose);
  const openAgain = async () => {
    const body = document.createElement("div");
    document.body.append(body);
    const parts = { makeView: (options: DocumentViewOptions) => new ContinuousDocumentView(options) };
    return { again: mountTextDocument(body, opened.stack, parts), cancel: await vi.waitFor(findCancel) };
  };
  const findCancel = () =>
    document.querySelector<HTMLElement>(".promptButtons button") ?? Promise.reject(new Error("Nobody was asked."));
  const { again, cancel } = await openAgain();
  cancel.click();
  expect([await again, unsavedCount()]).toEqual([undefined, 1]);

  // The server answers while the question is open, so the question closes.
  answers.push(lose);
  const { again: last } = await openAgain();
  answers.push(answer(stored(2, ["Unsaved", "Two"])), answer(stored(2, ["Unsaved", "Two"])));
  expect(await opened.flush()).toBe(true);
  expect([(await last)?.value?.sections[0], unsavedCount()]).toEqual([expect.objectContaining({ text: "Unsaved" }), 0]);
});

it("shows why the server has refused a save", async () => {
  const { opened, write } = await open();
  write(0, "Other");
  answers.push(refuse("", "[[This document is full. =tstful]]"));
  expect(await opened.flush()).toBe(false);
  for (const element of [notice(), opened.view!.element]) {
    expect(element?.textContent).toContain("Not saved. This document is full.");
  }
});

it("shows the saved text read-only once the document is no longer shared", async () => {
  state.layout = "public";
  const { opened, write } = await open(stored(1, ["One", "Two"], { collaboration: true }));
  write(0, "Too late");
  answers.push(refuse("document_access"));
  await opened.flush();
  expect(opened.view).toMatchObject({ editable: false });
  expect(opened.view!.core.value.sections[0]).toMatchObject({ text: "One" });
  expect(unsavedCount()).toBe(0);
});

it("tells a user who is still writing that the document was deleted, unless they have deleted it here", async () => {
  let panel: { detach(): Promise<void> };
  const { alterStackOrder } = state;
  // The lists close the panel together with its row.
  vi.spyOn(state, "alterStackOrder").mockImplementation((...change) => {
    const place = alterStackOrder(...change);
    void panel.detach();
    return place;
  });
  const openAndWrite = async () => {
    const { opened, write } = await open();
    panel = opened;
    write(0, "Too late");
    return opened;
  };
  const removal = (seq: number) => [event(seq, { event_action: "remove", parent_id: 1, stack_id: 50 })];

  await openAndWrite();
  answers.push(() => Response.json({ success: "true", sync_id: 111, updateSync: removal(11) }));
  await state.proc.sync.removeItems!([50]);
  expect([notice(), unsavedCount()]).toEqual([null, 0]);

  insertItem(state.stack, item(50, 1, 5, TEXT_DOCUMENT), "end");
  const opened = await openAndWrite();
  answers.push(refuse("document_access"), () => Response.json({ success: "true", updateSync: removal(12) }));
  await opened.flush();
  await vi.waitFor(() => expect(notice()?.textContent).toContain("This document was deleted."));
  expect([opened.ended.aborted, unsavedCount()]).toEqual([true, 0]);
});

it("ends a deleted document even if its panel is closed after its row", async () => {
  const { opened, write } = await open();
  write(0, "Too late");
  const removal = event(11, { event_action: "remove", parent_id: 1, stack_id: 50 });
  await state.proc.sync.generalUpdate!({ updateSync: [removal] });
  await opened.detach();
  expect([opened.ended.aborted, unsavedCount()]).toEqual([true, 0]);
  expect(notice()?.textContent).toContain("This document was deleted.");
});
