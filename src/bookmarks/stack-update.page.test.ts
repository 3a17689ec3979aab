import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { makeStackMap } from "../../shared/bookmarks/placement.ts";
import { LINK, type StackRecord } from "../../shared/bookmarks/stack-record.ts";
import { q } from "../core/q/index.ts";
import { answers, leaveAccount, sent, startAccountTest } from "../server/requests/account-fixture.ts";
import { services } from "../server/requests/request-fixture.ts";
import { announceAccountChange } from "../server/state/account-changes.ts";
import { AppState } from "../server/state/app-state.ts";
import { keepText, keptTextKey, keptTexts } from "../server/state/kept-texts.ts";
import { type Cipher, installCipher, type Plain } from "../server/state/sealing.ts";
import { dropUnsaved, unsavedCount } from "../server/state/unsaved.ts";
import { installBookmarks } from "./bookmarks-namespace.ts";
import { takeUpKeptEdits } from "./stack-update.ts";

installBookmarks();

const state = AppState.bookmarks;
const generalUpdate = vi.fn(async () => {});
let record: StackRecord;
let field: HTMLInputElement;

/** Shows a field of the item in a details view, beside the item's row. */
function open(name: string, value: string, classes = ""): void {
  const item = { stack_id: 5, parent_id: 1, order_id: 1, is_url: LINK, nickname: "Old", value: "https://old.test" };
  state.stack = makeStackMap([item as StackRecord]);
  record = state.stack![1]![5]![0];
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

/** Simulates the sync engine after answers with these texts, one after the other. */
async function bring(...texts: string[]): Promise<void> {
  const key = field.name as "notes";
  record[key] = texts.at(-1)!;
  const events = texts.map(
    (value, seq) =>
      ({ table: "stack", event_action: "edit", key, stack_id: 5, parent_id: 1, value, seq, sync_id: 1 }) as const,
  );
  await announceAccountChange("items", { events, isNews: true, structureChanged: false }, false);
}

/** The next save is outdated, because others have written this text. */
function overtake(text: string): void {
  answers.push(() => Response.json({ success: "true", is_overtaken: "true" }));
  generalUpdate.mockImplementationOnce(async () => {
    await bring(text);
    state.sync!++;
  });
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
  dropUnsaved();
  startAccountTest();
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
    await field._stackUpdateFlush!();
    expect([record.value, record.web_data_id]).toEqual(["https://new.test", 8]);
    expect(broadcastUrlChanged).toHaveBeenCalledWith(record);
  });

  it("are encrypted if the account is, and not sent if that fails", async () => {
    open("notes", "");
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

it("are kept on the device while the account's key changes, and saved by the next page", async () => {
  localStorage.clear();
  const sealForDevice = async (text: string) => btoa(text);
  installCipher({ sealForDevice, openFromDevice: async (text) => atob(text) } as Cipher);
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

  open("nickname", "Old");
  answers.push(isRefused);
  for (const saves of [2, 3]) {
    dropUnsaved();
    await takeUpKeptEdits();
    await wait(0);
    expect(sent).toHaveLength(saves);
    expect([record.notes, unsavedCount()]).toEqual(["Less salt", 0]);
    if (saves === 2) record.notes = "";
  }
  expect(sent[2]!.fields).toMatchObject({ stack_id: "5", name: "notes" });
  expect(localStorage).toHaveLength(0);

  // Another window is still open, and the user continues to write there.
  const keep = (value: string) =>
    keepText(keptTextKey("edit", "5_notes"), JSON.stringify({ stackId: 5, name: "notes", value, had: ["Less salt"] }), {
      isSealed: true,
    });
  await keep("Less");
  answers.push(() => {
    void keep("Less sugar");
    return Response.json({ success: "true" });
  });
  await takeUpKeptEdits();
  expect((await keptTexts("edit")).map(({ text }) => JSON.parse(text).value)).toEqual(["Less sugar"]);

  // Earlier versions didn't store the server's text.
  await keepText(keptTextKey("edit", "5_nickname"), JSON.stringify({ stackId: 5, name: "nickname", value: "New" }));
  await takeUpKeptEdits();
  expect(record.nickname).toBe("New");
});

it.each([
  ["nickname", "Old", "Butter"],
  // The first save has reached the server after all.
  ["nickname", "Bread", "Butter"],
  ["nickname", "Theirs", "Theirs"],
  ["notes", "Theirs", "Theirs\n\nButter"],
  ["notes", "Butter, too", "Butter, too"],
] as const)("survive a crash without a server: %s, where that has “%s” by then", async (name, now, then) => {
  localStorage.clear();
  installCipher({ sealForDevice: async (text) => btoa(text), openFromDevice: async (text) => atob(text) } as Cipher);
  open(name, "Old");
  answers.push(...Array(4).fill(() => Promise.reject(new TypeError("The connection dropped."))));
  for (const words of ["Bread", "Butter"]) {
    type(words);
    await wait(1000);
    expect(localStorage).toHaveLength(words === "Bread" ? 0 : 1);
    await wait(500);
    expect(localStorage).toHaveLength(1);
    await wait(500);
    expect(unsavedCount()).toBe(1);
  }
  const left = { ...localStorage };
  // Deliberately discarded changes don't come back.
  dropUnsaved();
  await wait(0);
  expect(localStorage).toHaveLength(0);

  Object.assign(localStorage, left);
  open("tags", "");
  record[name] = now;
  await takeUpKeptEdits();
  await wait(0);
  expect([record[name], unsavedCount(), localStorage.length]).toEqual([then, 0, 0]);
  expect(savedValues().slice(4)).toEqual(now === then ? [] : [then]);
});

describe("a save", () => {
  it("that took long leaves nothing on the device, even if later edits were undone", async () => {
    localStorage.clear();
    installCipher({ sealForDevice: async (text) => btoa(text) } as Cipher);
    open("notes", "");
    const { promise, resolve } = Promise.withResolvers<Response>();
    answers.push(() => promise);
    type("Butter");
    await wait(1500);
    expect(localStorage).toHaveLength(1);
    type("Butter,");
    resolve(Response.json({ success: "true" }));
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

  it("that doesn't reach the server is repeated automatically, unless the text was changed since", async () => {
    const lose = () => Promise.reject(new TypeError("The connection dropped."));
    for (const isOvertaken of [false, true]) {
      sent.length = 0;
      open("nickname", "Old");
      answers.push(lose, lose);
      type("New");
      expect(unsavedCount()).toBe(1);
      await wait(1000);
      await wait(1000);
      expect([sent.length, unsavedCount()]).toEqual([2, 1]);
      // The details were closed.
      field.remove();
      if (isOvertaken) record.nickname = "Theirs";
      window.dispatchEvent(new Event("online"));
      await wait(0);
      expect([sent.length, unsavedCount()]).toEqual([isOvertaken ? 2 : 3, 0]);
    }
  });

  it("of notes first merges what others have written while there was no network", async () => {
    localStorage.clear();
    installCipher({ sealForDevice: async (text) => btoa(text), openFromDevice: async (text) => atob(text) } as Cipher);
    open("notes", "");
    window.dispatchEvent(new Event("offline"));
    type("Butter");
    await wait(1000);
    await wait(1000);
    expect([sent.length, unsavedCount()]).toEqual([0, 1]);
    overtake("Bread");
    window.dispatchEvent(new Event("online"));
    await wait(0);
    expect(savedValues()).toEqual(["Butter", "Bread\n\nButter"]);
    expect(sent.map(({ fields }) => fields["known"])).toEqual(["7", "8"]);
    expect([field.value, record.notes, unsavedCount()]).toEqual(["Bread\n\nButter", "Bread\n\nButter", 0]);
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
    ["a line just begun", "Flour", "Flour\n", "Flour\nSalt", "Flour\nSalt\n"],
    ["emptied on purpose", "Flour", "", "Flour\nSalt", "|\nSalt"],
  ])("of notes keeps what others have written: %s", async (_case, before, typed, theirs, shown) => {
    const both = shown.replace("|", "");
    for (const isTooLate of [false, true]) {
      sent.length = 0;
      open("notes", before);
      record.notes = before;
      type(typed);
      // Their text arrives either before the save, or in its answer.
      if (isTooLate) generalUpdate.mockImplementationOnce(() => bring(theirs, typed));
      else await bring(theirs);
      for (const _second of [1, 2]) await wait(1000);
      expect([field.value, record.notes, unsavedCount()]).toEqual([both, both, 0]);
      // The caret stays at its word.
      expect(field.selectionEnd).toBe(both === shown ? both.length : shown.indexOf("|"));
      expect(savedValues()).toEqual(isTooLate ? [typed, both] : [both]);
    }
  });

  it("of notes recognizes its own text if another window has sent it from the device", async () => {
    installCipher({ sealForDevice: async (text) => btoa(text) } as Cipher);
    open("notes", "Flour");
    answers.push(() => new Promise(() => {}));
    type("Flour\nM");
    await wait(1000);
    type("Flour\nMil");
    await bring("Salt\nFlour");
    await wait(600);
    type("Salt\nFlour\nMilk");
    await bring("Salt\nFlour\nMil");
    expect(field.value).toBe("Salt\nFlour\nMilk");
  });

  it("of notes waits with others' changes while an input method is composing", async () => {
    open("notes", "Flour\n");
    field.dispatchEvent(new CompositionEvent("compositionstart"));
    field.value = "Flour\nに";
    for (const _second of [1, 2]) await wait(1000);
    await bring("Salt\nFlour\n");
    await wait(1000);
    expect([field.value, sent.length]).toEqual(["Flour\nに", 0]);
    field.value = "Flour\n日本";
    field.dispatchEvent(new CompositionEvent("compositionend"));
    await wait(1000);
    expect([field.value, ...savedValues()]).toEqual(Array(2).fill("Salt\nFlour\n日本"));
  });

  it("of notes in a public collection, whose log contains no texts, doesn't duplicate text that others have continued", async () => {
    Object.assign(state, { layout: "public" });
    open("notes", "Flour");
    const lose = () => Promise.reject(new TypeError("The connection dropped."));
    answers.push(lose, lose);
    type("Flour\nMilk and honey");
    for (const _second of [1, 2]) await wait(1000);
    type("Flour\nMilk and honey\nEggs");
    // The first save has reached the server after all, and others have continued since.
    overtake("Salt\nFlour\nMilk, honey");
    for (const _second of [1, 2]) await wait(1000);
    expect([field.value, savedValues().at(-1)]).toEqual(Array(2).fill("Salt\nFlour\nMilk, honey\nEggs"));
  });

  it("of notes that others have continued immediately is the base of the next edit", async () => {
    open("notes", "");
    type("Flour\nMilk");
    generalUpdate.mockImplementationOnce(() => bring("Flour\nMilk", "Sugar\nMilk"));
    await wait(1000);
    type("Brown Sugar\nMilk");
    overtake("Sugar\nMilk\nBread");
    await wait(1000);
    expect([field.value, savedValues().at(-1)]).toEqual(Array(2).fill("Brown Sugar\nMilk\nBread"));
    await wait(1000);
    expect([sent.length, unsavedCount()]).toEqual([3, 0]);
  });

  it("of notes without an answer is kept on the device with the last known text of others", async () => {
    localStorage.clear();
    installCipher({ sealForDevice: async (text) => btoa(text), openFromDevice: async (text) => atob(text) } as Cipher);
    open("notes", "Flour");
    answers.push(() => new Promise(() => {}));
    type("Flour\nMilk");
    await wait(1000);
    await bring("Flour\nSalt");
    await wait(900);
    const left = { ...localStorage };
    dropUnsaved();
    Object.assign(localStorage, left);
    open("tags", "");
    record.notes = "Flour\nSalt\nBread";
    await takeUpKeptEdits();
    expect(record.notes).toBe("Flour\nSalt\nBread\nMilk");
  });

  it("of notes doesn't restore text that a later field of the same item has replaced", async () => {
    open("notes", "");
    const lose = () => Promise.reject(new TypeError("The connection dropped."));
    answers.push(lose, lose);
    type("Butter");
    for (const _second of [1, 2]) await wait(1000);
    // The save is repeated. Meanwhile, the user closes the details, reopens them and writes something else.
    const again = Promise.withResolvers<Response>();
    answers.push(() => again.promise, lose);
    field._stackUpdateFlush!()?.catch(() => {});
    await wait(0);
    field.remove();
    const { stack } = state;
    open("notes", "Butter");
    state.stack = stack;
    record = stack![1]![5]![0];
    type("Bread");
    await wait(1000);
    // The first save has reached the server after all.
    generalUpdate.mockImplementationOnce(() => bring("Butter", "Bread"));
    again.reject(new TypeError("The connection dropped."));
    for (const _second of [1, 2, 3, 4]) await wait(1000);
    expect([record.notes, field.value, savedValues().at(-1), unsavedCount()]).toEqual(["Bread", "Bread", "Bread", 0]);
  });

  it.each(["nickname", "notes"])("that doesn't reach the server is reported once: %s", async (name) => {
    open(name, "Old");
    answers.push(...Array(9).fill(() => Promise.reject(new TypeError("The connection dropped."))));
    // Notes are only sent when there is a network again, and nothing is reported until then.
    if (name === "notes") window.dispatchEvent(new Event("offline"));
    type("New");
    for (const _second of [1, 2]) await wait(1000);
    window.dispatchEvent(new Event("online"));
    // However often the user leaves the window
    for (const _time of [1, 2]) {
      field._stackUpdateFlush!()?.catch(() => {});
      for (const _second of [1, 2]) await wait(1000);
    }
    expect(services.hard_message).toHaveBeenCalledOnce();
  });

  it.each([
    ["typed since", "Bread and butter", false],
    ["typed since and opened again", "Bread and butter", true],
    // Undone, but the server may not have that version any more.
    ["taken back since", "Old", false],
  ])("without an answer doesn't restore text that was %s", async (_case, last, isOpenedAgain) => {
    const lose = () => Promise.reject(new TypeError("The connection dropped."));
    open("nickname", "Old");
    answers.push(...Array(6).fill(lose));
    for (const words of ["Bread", last]) {
      type(words);
      await wait(1000);
      await wait(1000);
    }
    // The details were closed, and the first save has reached the server after all.
    field.remove();
    if (isOpenedAgain) {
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
    // The details now open with this text.
    expect(record.nickname).toBe(last);
    window.dispatchEvent(new Event("online"));
    await wait(0);
    expect([savedValues().at(-1), record.nickname, document.querySelector(".menuItemTitle")!.textContent]).toEqual(
      Array(3).fill(last),
    );
    expect([unsavedCount(), field._stackUpdateIsUnsaved!()]).toEqual([0, false]);
  });

  it("that was refused is repeated when the text is opened again", async () => {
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
