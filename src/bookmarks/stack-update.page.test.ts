import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { makeStackMap } from "../../shared/bookmarks/placement.ts";
import { LINK, type StackRecord } from "../../shared/bookmarks/stack-record.ts";
import { q } from "../core/q/index.ts";
import { answers, leaveAccount, sent, startAccountTest, usual } from "../server/requests/account-fixture.ts";
import { services } from "../server/requests/request-fixture.ts";
import { announceAccountChange } from "../server/state/account-changes.ts";
import { AppState } from "../server/state/app-state.ts";
import { type Cipher, installCipher, type Plain } from "../server/state/sealing.ts";
import { discardUnsaved, unsavedCount } from "../server/state/unsaved.ts";
import { lockUnsavedTexts, storeUnsavedText, unsavedTextKey } from "../server/state/unsaved-texts.ts";
import { installBookmarks } from "./bookmarks-namespace.ts";
import { restoreUnsavedEdits } from "./stack-update.ts";

installBookmarks();

const state = AppState.bookmarks;
/** Calls what ends with the account. Tests of requests replace it. */
const endAccount = state.setUnloading!;
let record: StackRecord;
let field: HTMLInputElement;

/**
 * All versions of the text that the server has had. The first one came with event 7, after which the page was loaded.
 */
let versions: string[];
const answered = new Map<string, object>();

const eventsAfter = (cursor: number) =>
  versions.slice(cursor - 6).map((value, index) => {
    const seq = cursor + 1 + index;
    const key = field.name as "notes";
    return { table: "stack", event_action: "edit", key, stack_id: 5, parent_id: 1, value, seq, sync_id: seq } as const;
  });

/**
 * Answers a save like the server: applies it only once, and not at all if the text was edited after the event that the
 * page knows.
 */
function serve(): Response {
  const { known, request_id, sync, value } = sent.at(-1)!.fields as Record<string, string>;
  const isOvertaken = known !== undefined && Number(known) < versions.length + 6;
  if (!answered.has(request_id!)) {
    if (!isOvertaken) versions.push(decodeURIComponent(decodeURIComponent(value!)));
    answered.set(request_id!, isOvertaken ? { is_overtaken: "true" } : { sync_id: versions.length + 6 });
  }
  return Response.json({ success: "true", ...answered.get(request_id!), updateSync: eventsAfter(Number(sync)) });
}

/** Applies new events from the server like the sync engine. */
async function receiveEvents(): Promise<void> {
  const events = eventsAfter(state.sync!);
  if (!events.length) return;
  record[field.name as "notes"] = versions.at(-1)!;
  state.sync! += events.length;
  await announceAccountChange("items", { events, isNews: true, structureChanged: false }, false);
}
const generalUpdate = vi.fn(receiveEvents);

const lose = () => Promise.reject(new TypeError("The connection dropped."));
/** The server applies the save, but its answer gets lost. */
const loseAnswer = () => {
  serve();
  return lose();
};

/** Opens an account with one item, and shows a field of it beside its row. */
function open(name: string, value: string, classes = ""): void {
  const item = { stack_id: 5, parent_id: 1, order_id: 1, is_url: LINK, nickname: "Old", value: "https://old.test" };
  state.stack = makeStackMap([{ ...item, [name]: value } as StackRecord]);
  record = state.stack![1]![5]![0];
  state.sync = 7;
  versions = [value];
  show(name, value, classes);
}

function show(name: string, value: string, classes = ""): void {
  document.body.innerHTML = `<a class="menuItem stack_id_5" href="#"><b class="menuItemTitle">Old</b></a>`;
  field = document.createElement(name === "notes" ? "textarea" : "input") as HTMLInputElement;
  Object.assign(field, { name, value, className: classes });
  q(field).attr("stack_id", 5).attr("parent_id", 1).stackUpdate();
  document.body.append(field);
}

function type(value: string): void {
  field.value = value;
  field.dispatchEvent(new InputEvent("input"));
}

/** Kills the page without a chance to save, and opens the account in a new one on the same device. */
async function restart(): Promise<void> {
  const left = { ...localStorage };
  discardUnsaved();
  await wait(0);
  expect(localStorage).toHaveLength(0);
  Object.assign(localStorage, left);
  record[field.name as "notes"] = versions.at(-1)!;
  state.sync = versions.length + 6;
}

const savedValues = () => sent.map(({ fields }) => decodeURIComponent(decodeURIComponent(fields["value"]!)));
const refused = () => Response.json({ success: "false", error: "no" });

/** Lets this much time pass, and pending answers arrive. */
async function wait(milliseconds: number): Promise<void> {
  await vi.advanceTimersByTimeAsync(milliseconds);
  // Response bodies are read in real time.
  for (let turn = 0; turn < 5; turn++) await new Promise((resolve) => realTimeout(resolve));
}
const realTimeout = globalThis.setTimeout;

beforeEach(() => {
  discardUnsaved();
  startAccountTest();
  usual.answer = serve;
  answered.clear();
  localStorage.clear();
  installCipher({ sealForDevice: async (text) => btoa(text), openFromDevice: async (text) => atob(text) } as Cipher);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  generalUpdate.mockClear();
  Object.assign(state, { key_check: "", layout: "user", settings: { config: {} }, proc: { sync: { generalUpdate } } });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

describe("edits", () => {
  it("are shown immediately, and saved a second after the last one", async () => {
    open("nickname", "Old");
    type("<b>N");
    await wait(900);
    type("<b>New & 100%");
    expect([record.nickname, document.querySelector(".menuItemTitle")!.textContent]).toEqual(
      Array(2).fill("<b>New & 100%"),
    );
    await wait(999);
    expect(sent).toEqual([]);
    await wait(1);
    expect(savedValues()).toEqual(["<b>New & 100%"]);
    expect(sent[0]!.fields).toMatchObject({ proc: "modify", stack_id: "5", name: "nickname", sync: "7" });
    expect(field._stackUpdateFlush!()).toBeUndefined();

    type("x");
    type("<b>New & 100%");
    await wait(1000);
    expect(sent).toHaveLength(1);
  });

  it("that end with an empty title keep the one stored on the server", async () => {
    open("nickname", "Old", "required");
    for (const value of ["New", ""]) type(value);
    await wait(1000);
    expect([record.nickname, document.querySelector(".menuItemTitle")!.textContent, sent]).toEqual(["Old", "Old", []]);
  });

  it("reach an item that another window has moved", async () => {
    open("nickname", "Old");
    state.stack = makeStackMap([{ ...record, parent_id: 9 }]);
    type("New");
    expect(state.stack[9]![5]![0].nickname).toBe("New");
    await field._stackUpdateFlush!();
    expect(savedValues()).toEqual(["New"]);
    state.stack = {};
    type("Gone");
    expect(field._stackUpdateFlush!()).toBeUndefined();
  });

  it("of an address are only saved when it is valid", async () => {
    open("value", "https://old.test", "required");
    for (const value of ["", "example"]) {
      type(value);
      expect(field.classList.contains("invalid")).toBe(true);
      expect(field._stackUpdateFlush!()).toBeUndefined();
    }
    type("https://new.test");
    expect(document.querySelector("a")!.getAttribute("href")).toBe("https://new.test");
    const broadcastUrlChanged = vi.fn();
    Object.assign(state, { broadcastUrlChanged });
    answers.push(() => Response.json({ success: "true", web_data_id: 8 }));
    // A later change by another window arrives with the same answer.
    generalUpdate.mockImplementationOnce(async () => void Object.assign(record, { web_data_id: 9 }));
    await field._stackUpdateFlush!();
    expect([record.value, record.web_data_id]).toEqual(["https://new.test", 9]);
    expect(broadcastUrlChanged).toHaveBeenCalledWith(record);
  });

  it("are encrypted if the account is, and not sent if that fails", async () => {
    open("notes", "");
    usual.answer = () => Response.json({ success: "true" });
    state.key_check = "check";
    const seal = vi.fn(async (values: readonly Plain[]) => ({
      values: values.map((value) => `T:${value}`),
      ete_index: 3,
    }));
    // A copy from elsewhere may still be unencrypted. It is first encrypted as a whole.
    const sealItem = vi.fn(async () => {
      expect(sent).toEqual([]);
      record.ete_index = 3;
    });
    installCipher({ seal, sealItem } as unknown as Cipher);
    type("secret");
    await field._stackUpdateFlush!();
    expect(sealItem).toHaveBeenCalledTimes(1);
    expect(savedValues()).toEqual(["T:secret"]);
    expect(sent[0]!.fields["ete_index"]).toBe("3");
    seal.mockRejectedValue(new Error("no key"));
    type("lost?");
    await expect(field._stackUpdateFlush!()).rejects.toThrow("no key");
    expect(sent).toHaveLength(1);
  });

  it("are kept on the device before they are sent, because a closed page may have no time left for that", async () => {
    open("notes", "");
    type("secret");
    await wait(100);
    expect([sent.length, localStorage.length]).toEqual([0, 1]);
    // Some systems forget the secret for encrypting it when the application is killed.
    expect(JSON.stringify(localStorage)).toContain("secret");
  });
});

it("are saved even if the account is closed at the same moment", async () => {
  open("notes", "");
  type("Butter");
  await wait(100);
  field._stackUpdateFlush!()?.catch(() => {});
  endAccount();
  leaveAccount();
  await wait(0);
  expect(savedValues()).toEqual(["Butter"]);
});

it("are saved even if they are still being encrypted when the account is closed", async () => {
  open("notes", "");
  state.key_check = "check";
  record.ete_index = 3;
  let finish = (_sealed: { values: string[]; ete_index: number }) => {};
  const seal = () =>
    new Promise((resolve) => {
      finish = resolve;
    });
  installCipher({ seal } as unknown as Cipher);
  type("secret");
  field._stackUpdateFlush!()?.catch(() => {});
  await wait(0);
  leaveAccount();
  finish({ values: ["T:secret"], ete_index: 3 });
  await wait(0);
  expect(savedValues()).toEqual(["T:secret"]);
});

it("stays on the device while the account's key is being changed, and is saved by the next page", async () => {
  const isRefused = () => Response.json({ success: "false", code: "encryption_changed", error: "no" });
  open("notes", "");
  answers.push(isRefused, isRefused);
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("Full", "QuotaExceededError");
  });
  type("Less sugar");
  await wait(1000);
  expect(unsavedCount()).toBe(1);
  full.mockRestore();
  sent.length = 0;
  type("Less salt");
  await wait(1000);
  expect([unsavedCount(), unsavedCount({ withKept: true })]).toEqual([0, 1]);
  expect(JSON.stringify(localStorage)).not.toContain("Less salt");

  answers.push(isRefused);
  for (const saves of [2, 3]) {
    discardUnsaved();
    record.notes = "";
    void restoreUnsavedEdits();
    await vi.waitFor(() => expect(sent).toHaveLength(saves));
    await wait(0);
    expect([record.notes, unsavedCount()]).toEqual(["Less salt", 0]);
  }
  expect(sent[2]!.fields).toMatchObject({ stack_id: "5", name: "notes" });
  expect(localStorage).toHaveLength(0);

  answers.push(isRefused);
  type("Less fat");
  await wait(1000);
  endAccount();
  // Otherwise the browser would ask whether the page may be closed.
  expect([unsavedCount(), localStorage.length]).toEqual([0, 1]);
});

it.each([
  ["nickname", undefined, "New", "New"],
  ["nickname", ["Old"], "New", "New"],
  ["nickname", ["Older"], "New", "Old"],
  ["notes", ["Old"], "Old, new", "Old, new"],
  ["notes", ["Older", "Oldest"], "Older, new", "Old, new"],
] as const)("restores what an earlier version has stored on the device: %s, %s", async (name, had, value, then) => {
  open(name, "Old");
  const left = { stackId: 5, name, value, had };
  await storeUnsavedText(unsavedTextKey("edit", `5_${name}`), JSON.stringify(left), { isSealed: true });
  await restoreUnsavedEdits();
  expect([record[name], versions.at(-1), unsavedCount(), localStorage.length]).toEqual([then, then, 0, 0]);
});

it.each([
  ["notes", "", undefined, "Butter"],
  ["nickname", "the first save", undefined, "Butter"],
  ["nickname", "", "Theirs", "Theirs"],
  ["notes", "", "Theirs", "Theirs\n\nButter"],
  ["notes", "the first save", "Bread, too", "Butter, too"],
] as const)(
  "is restored if the program is killed while the server can't be reached: %s; received by the server: “%s”, edits of others: “%s”",
  async (name, got, theirs, then) => {
    open(name, "Old");
    answers.push(got ? loseAnswer : lose, lose, lose, lose);
    for (const words of ["Bread", "Butter"]) {
      type(words);
      await wait(1000);
      expect(localStorage).toHaveLength(1);
      await wait(1000);
      expect(unsavedCount()).toBe(1);
    }
    if (theirs) versions.push(theirs);
    await restart();
    await restoreUnsavedEdits();
    expect([record[name], versions.at(-1), unsavedCount(), localStorage.length]).toEqual([then, then, 0, 0]);
  },
);

it("doesn't add an older text to the saved one if the device has lost its last changes in a crash", async () => {
  open("notes", "");
  type("We need");
  await wait(100);
  const disk = { ...localStorage };
  type("We need bread");
  await wait(1000);
  await restart();
  Object.assign(localStorage, disk);
  await restoreUnsavedEdits();
  expect([record.notes, versions.at(-1), localStorage.length]).toEqual(["We need bread", "We need bread", 0]);
});

it("restores edits of other windows on this device only after those windows have closed, and one after the other", async () => {
  open("notes", "Old");
  const store = (word: string) => {
    const edit = { stackId: 5, name: "notes", base: "Old", known: 7, text: `Old\n${word}` };
    return storeUnsavedText(unsavedTextKey("edit", `5_notes_${word}`), JSON.stringify(edit), { isSealed: true });
  };
  await store("Bread");
  const other = new AbortController();
  lockUnsavedTexts("Bread", other.signal);
  await restoreUnsavedEdits();
  expect([sent.length, localStorage.length]).toEqual([0, 1]);
  other.abort();
  for (const word of ["Jam", "Salt"]) await store(word);
  type("Butter\nOld");
  const restored = restoreUnsavedEdits();
  await wait(1000);
  await restored;
  expect([versions.at(-1)!.split("\n").toSorted(), localStorage.length]).toEqual([
    ["Bread", "Butter", "Jam", "Old", "Salt"],
    0,
  ]);
  expect(record.notes).toBe(versions.at(-1));
});

describe("a save", () => {
  it("that took long leaves nothing on the device, even if the user has undone what was typed since", async () => {
    open("notes", "");
    const { promise, resolve } = Promise.withResolvers<Response>();
    answers.push(() => promise);
    type("Butter");
    await wait(1500);
    expect(localStorage).toHaveLength(1);
    type("Butter,");
    resolve(serve());
    await wait(0);
    type("Butter");
    await wait(1000);
    expect([savedValues(), unsavedCount(), localStorage.length]).toEqual([["Butter"], 0, 0]);
  });

  it("that fails is repeated by the next flush", async () => {
    open("nickname", "Old");
    answers.push(refused);
    type("New");
    await wait(1000);
    expect(generalUpdate).not.toHaveBeenCalled();
    answers.push(refused);
    await expect(field._stackUpdateFlush!()).rejects.toThrow("no");
    await field._stackUpdateFlush!();
    expect(savedValues()).toEqual(["New", "New", "New"]);
    expect(field._stackUpdateFlush!()).toBeUndefined();
  });

  it("that doesn't reach the server is repeated automatically, unless someone else has edited the text since", async () => {
    for (const [isOffline, isOvertaken] of [
      [false, false],
      [false, true],
      [true, true],
    ]) {
      open("nickname", "Old");
      if (isOffline) window.dispatchEvent(new Event("offline"));
      else answers.push(lose, lose);
      type("New");
      expect(unsavedCount()).toBe(1);
      await wait(1000);
      await wait(1000);
      expect(unsavedCount()).toBe(1);
      // The user closes the details.
      field.remove();
      if (isOvertaken) versions.push("Theirs");
      window.dispatchEvent(new Event("online"));
      await wait(0);
      const latest = isOvertaken ? "Theirs" : "New";
      expect([versions.at(-1), record.nickname, unsavedCount()]).toEqual([latest, latest, 0]);
    }
  });

  it("of notes includes what others have written while there was no network", async () => {
    open("notes", "");
    window.dispatchEvent(new Event("offline"));
    type("Butter");
    await wait(1000);
    await wait(1000);
    expect([sent.length, unsavedCount()]).toEqual([0, 1]);
    versions.push("Bread");
    window.dispatchEvent(new Event("online"));
    await wait(0);
    expect(savedValues()).toEqual(["Butter", "Bread\n\nButter"]);
    expect(sent.map(({ fields }) => fields["known"])).toEqual(["7", "8"]);
    expect([field.value, record.notes, unsavedCount()]).toEqual(["Bread\n\nButter", "Bread\n\nButter", 0]);
  });

  it("of an address isn't undone by the event of the previous one, which arrives during the save", async () => {
    open("value", "https://old.test");
    // Events wait while a row is being moved.
    generalUpdate.mockResolvedValueOnce().mockResolvedValueOnce();
    // The server also changes the number of the link's site data.
    const answerWithTwoEvents = async () => {
      const { sync_id, ...answer } = await serve().json();
      return Response.json({ ...answer, sync_ids: [sync_id, 99] });
    };
    answers.push(answerWithTwoEvents, async () => {
      await receiveEvents();
      return answerWithTwoEvents();
    });
    for (const address of ["https://first.test", "https://second.test"]) {
      type(address);
      await field._stackUpdateFlush!();
    }
    expect([field.value, record.value]).toEqual(Array(2).fill("https://second.test"));
  });

  it("of notes waits on the device if the page has to be reloaded to receive what others have written", async () => {
    open("notes", "");
    generalUpdate.mockResolvedValue();
    type("Butter");
    versions.push("Bread");
    await wait(1000);
    expect([versions.at(-1), unsavedCount()]).toEqual(["Bread", 0]);
    // The reloaded page knows their text.
    discardUnsaved();
    generalUpdate.mockImplementation(receiveEvents);
    record.notes = "Bread";
    state.sync = 8;
    void restoreUnsavedEdits();
    await wait(0);
    expect(versions.at(-1)).toBe("Bread\n\nButter");
  });

  it.each([
    ["a line of each", "Flour", "Flour\nMilk", "Flour\nSalt", "Flour\nSalt\nMilk"],
    ["in two lines", "Flour\nSalt", "Flour 100 g\nSalt", "Flour\nSalt, a pinch", "Flour 100 g\nSalt|, a pinch"],
    [
      "at both ends and in between",
      "Flour\nSalt",
      "1 Flour\nSalt 2",
      "3 Flour, white\nSalt 4",
      "3 1 Flour, white\nSalt 4 2",
    ],
    ["one word, in two ways", "Flour\n100", "Flour\n200", "Flour\n300", "Flour\n300\n\n200"],
    ["a line that has just been started", "Flour", "Flour\n", "Flour\nSalt", "Flour\nSalt\n"],
    ["emptied on purpose", "Flour", "", "Flour\nSalt", "|\nSalt"],
  ])("of notes keeps what others have written: %s", async (_case, before, typed, theirs, shown) => {
    const both = shown.replace("|", "");
    for (const isTooLate of [false, true]) {
      sent.length = 0;
      open("notes", before);
      type(typed);
      versions.push(theirs);
      // Their version arrives either before the save or with its answer.
      if (!isTooLate) await receiveEvents();
      for (const _second of [1, 2]) await wait(1000);
      expect([field.value, record.notes, versions.at(-1), unsavedCount()]).toEqual([both, both, both, 0]);
      // The caret stays at its word.
      expect(field.selectionEnd).toBe(both === shown ? both.length : shown.indexOf("|"));
      expect(savedValues()).toEqual(isTooLate ? [typed, both] : [both]);
    }
  });

  it("of notes waits if they are too long together with what others have written, until the user shortens them", async () => {
    const theirs = "b".repeat(30_000);
    const both = `${theirs}\n\n${"a".repeat(30_000)}`;
    open("notes", "");
    type("a".repeat(30_000));
    versions.push(theirs);
    for (const _second of [1, 2]) await wait(1000);
    expect(document.querySelector("#hard_message")!.textContent).toContain("“Old” is too long");
    // The user closes the details, and then the page.
    field._stackUpdateCancel!();
    expect([field.value === both, record.notes === both, sent.length, unsavedCount()]).toEqual([true, true, 1, 0]);
    discardUnsaved();
    record.notes = theirs;
    field.remove();
    void restoreUnsavedEdits();
    await wait(0);
    show("notes", record.notes);
    expect(field.value === both).toBe(true);
    type(both.slice(0, -1));
    await wait(1000);
    type(both.slice(0, 40_000));
    await wait(1000);
    expect([versions.at(-1) === both.slice(0, 40_000), sent.length, localStorage.length]).toEqual([true, 2, 0]);
  });

  it("of notes merges others' edits only when an input method has finished composing", async () => {
    open("notes", "Flour\n");
    field.dispatchEvent(new CompositionEvent("compositionstart"));
    field.value = "Flour\nに";
    for (const _second of [1, 2]) await wait(1000);
    versions.push("Salt\nFlour\n");
    await receiveEvents();
    await wait(1000);
    expect([field.value, sent.length]).toEqual(["Flour\nに", 0]);
    field.value = "Flour\n日本";
    field.dispatchEvent(new CompositionEvent("compositionend"));
    await wait(1000);
    expect([field.value, ...savedValues()]).toEqual(Array(2).fill("Salt\nFlour\n日本"));
  });

  it("of notes ends even if the field is removed while an input method is composing", async () => {
    for (const isCanceled of [false, true]) {
      open("notes", "");
      type("Flour ");
      field.dispatchEvent(new CompositionEvent("compositionstart"));
      if (isCanceled) field._stackUpdateCancel!();
      field.remove();
      await wait(1000);
      expect([versions.at(-1), unsavedCount()]).toEqual([isCanceled ? "" : "Flour ", 0]);
    }
  });

  it.each(["user", "public"])(
    "of notes isn't merged as someone else's edit if its answer got lost: %s",
    async (layout) => {
      Object.assign(state, { layout });
      open("notes", "Flour");
      answers.push(loseAnswer, lose);
      type("Flour\nMilk and honey");
      await wait(1000);
      type("Flour\nMilk and honey\nEggs");
      versions.push("Salt\nFlour\nMilk, honey");
      // The log of a public collection stores no texts. Its events contain the current ones.
      if (layout === "public") versions[1] = versions[2]!;
      await receiveEvents();
      await wait(1000);
      window.dispatchEvent(new Event("online"));
      for (const _second of [1, 2]) await wait(1000);
      expect([field.value, versions.at(-1), unsavedCount()]).toEqual([
        ...Array(2).fill("Salt\nFlour\nMilk, honey\nEggs"),
        0,
      ]);
    },
  );

  it("of notes continues in another field, even if that doesn't show the latest edits of others yet", async () => {
    open("notes", "Flour");
    type("Flour\nMilk");
    const other = Object.assign(field.cloneNode() as HTMLInputElement, { className: "", value: "Flour\nMilk" });
    q(other).stackUpdate();
    versions.push("Salt\nFlour");
    await receiveEvents();
    field = other;
    type("Flour\nMilk\nEggs");
    await wait(1000);
    expect([field.value, versions.at(-1)]).toEqual(Array(2).fill("Salt\nFlour\nMilk\nEggs"));
  });

  it("of notes doesn't restore an old text after a later field for the same text has saved a new one", async () => {
    open("notes", "");
    answers.push(loseAnswer, lose);
    type("Butter");
    for (const _second of [1, 2]) await wait(1000);
    // The save is repeated. Meanwhile, the user closes the details, reopens them and writes something else.
    const again = Promise.withResolvers<Response>();
    answers.push(() => again.promise, lose);
    field._stackUpdateFlush!()?.catch(() => {});
    await wait(0);
    show("notes", "Butter");
    type("Bread");
    await wait(1000);
    again.reject(new TypeError("The connection dropped."));
    for (const _second of [1, 2, 3, 4]) await wait(1000);
    expect([record.notes, field.value, versions.at(-1), unsavedCount()]).toEqual(["Bread", "Bread", "Bread", 0]);
  });

  it.each(["nickname", "notes"])("that doesn't reach the server is reported once: %s", async (name) => {
    open(name, "Old");
    answers.push(...Array(9).fill(lose));
    // Notes aren't sent until the network is back, and no failure is reported before.
    if (name === "notes") window.dispatchEvent(new Event("offline"));
    type("New");
    for (const _second of [1, 2]) await wait(1000);
    window.dispatchEvent(new Event("online"));
    // However often the user leaves the window or continues typing
    for (const words of ["New", "Newer"]) {
      type(words);
      field._stackUpdateFlush!()?.catch(() => {});
      for (const _second of [1, 2]) await wait(1000);
    }
    expect(services.hard_message).toHaveBeenCalledOnce();
  });

  it.each([
    ["typed since", "Bread and butter", false],
    ["typed since, and reopened", "Bread and butter", true],
    // The edit was undone, but the server may have a newer version than that by now.
    ["undone since", "Old", false],
  ])("that got no answer doesn't replace what was %s", async (_case, last, isReopened) => {
    open("nickname", "Old");
    answers.push(loseAnswer, ...Array(5).fill(lose));
    for (const words of ["Bread", last]) {
      type(words);
      await wait(1000);
      await wait(1000);
    }
    // The user closes the details. The first save has reached the server after all.
    field.remove();
    if (isReopened) {
      const { stack } = state;
      open("nickname", last);
      state.stack = stack;
      record = stack![1]![5]![0];
      await wait(1000);
      await wait(1000);
    }
    answers.length = 0;
    record.nickname = "Bread";
    document.querySelector(".menuItemTitle")!.textContent = "Bread";
    await announceAccountChange("items", { events: [], isNews: true, structureChanged: false }, false);
    // If the user opens the details now, they show this text.
    expect(record.nickname).toBe(last);
    window.dispatchEvent(new Event("online"));
    await wait(0);
    expect([savedValues().at(-1), record.nickname, document.querySelector(".menuItemTitle")!.textContent]).toEqual(
      Array(3).fill(last),
    );
    expect([unsavedCount(), field._stackUpdateIsUnsaved!()]).toEqual([0, false]);
  });

  it("that was refused is repeated when the text is reopened", async () => {
    open("nickname", "Old");
    answers.push(refused);
    type("New");
    const saving = field._stackUpdateFlush!();
    // The details are closed.
    field._stackUpdateCancel!();
    await saving?.catch(() => {});
    const { stack } = state;
    open("nickname", "New");
    state.stack = stack;
    expect(field._stackUpdateIsUnsaved!()).toBe(true);
    const isSaved = vi.fn();
    field.addEventListener("dovenix-field-saved", isSaved);
    await wait(1000);
    expect([savedValues(), unsavedCount(), field._stackUpdateIsUnsaved!()]).toEqual([["New", "New"], 0, false]);
    expect(isSaved).toHaveBeenCalledOnce();
  });

  it("that is refused restores the server's text in its own field, even if the text is reopened meanwhile", async () => {
    open("nickname", "Old");
    const { promise, resolve } = Promise.withResolvers<Response>();
    answers.push(() => promise);
    type("New");
    const first = field;
    const saving = first._stackUpdateFlush!();
    const { stack } = state;
    open("nickname", "New");
    state.stack = stack;
    resolve(refused());
    await expect(saving).rejects.toThrow("no");
    expect(first._stackUpdateConfirmed!()).toBe("Old");
  });

  it("that is running is awaited by a flush", async () => {
    open("nickname", "Old");
    type("New");
    const saving = field._stackUpdateFlush!();
    expect(field._stackUpdateFlush!()).toBe(saving);
    type("Old");
    await Promise.all([saving, field._stackUpdateFlush!()]);
    expect(savedValues()).toEqual(["New", "Old"]);
  });

  it("passes its answer to the sync engine even if the user has continued typing", async () => {
    open("value", "https://old.test");
    type("https://new.test");
    const saving = field._stackUpdateFlush!();
    type("https://newer.test");
    await saving;
    expect(generalUpdate).toHaveBeenCalledOnce();
  });

  it("is canceled on request, and not needed for values set by code", async () => {
    open("tags", "a");
    type("b");
    field._stackUpdateCancel!();
    field.value = "c";
    field._stackUpdateSyncValue!("c");
    await wait(2000);
    expect([field._stackUpdateFlush!(), sent]).toEqual([undefined, []]);
  });
});

it("is bound again when the field shows another item", async () => {
  open("nickname", "Old");
  type("New");
  q(field).unbind("input.stackUpdate").removeClass("stackUpdate").attr("stack_id", 6);
  state.stack = makeStackMap([record, { ...record, stack_id: 6, nickname: "Six" }]);
  field.value = "Six";
  q(field).stackUpdate().stackUpdate();
  type("Seven");
  await wait(1000);
  expect(sent.map(({ fields }) => fields["stack_id"])).toEqual(["6"]);
});
