/**
 * For tests: several windows edit the same sections, while saves are delayed, refused or lose their answers. At the
 * end, all windows have the same text, with every word that was typed and not deleted.
 */
import { expect } from "vitest";
import { DocumentAutosave } from "./document-autosave.ts";
import {
  applyDocumentResponse,
  type DocumentPost,
  type DocumentResponse,
  type DocumentSnapshot,
  type SectionPatch,
} from "./document-snapshot.ts";
import type { DocumentValue } from "./document-value.ts";
import { applySectionChanges, describeSectionChanges, type SectionChanges } from "./section-changes.ts";

type Random = (below: number) => number;

function randomFrom(seed: number): Random {
  let state = seed * 2654435761;
  return (below) => {
    state = (Math.imul(state ^ (state >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0;
    return ((state ^ (state >>> 13)) >>> 0) % below;
  };
}

const EMPTY: DocumentSnapshot = {
  rows: [],
  value: { title: "", sections: [] },
  revision: 0,
  ete_index: 0,
  legacy: false,
};

/** The server to which the windows save */
export interface DocumentServer {
  /** All changes since a revision */
  answer(since: number): DocumentResponse | Promise<DocumentResponse>;
  /** Called again with the same patch if a save got no answer. */
  save(since: number, patch: SectionPatch): DocumentResponse | Promise<DocumentResponse>;
}

/** The document's content when the windows open it */
export const START: DocumentValue = {
  title: "",
  sections: [
    { id: "a", type: "paragraph", text: "" },
    { id: "l", type: "list", style: "checklist", items: [{ id: "i", text: "", checked: false }] },
    { id: "b", type: "paragraph", text: "" },
  ],
};

/** Paragraphs and items of lists */
const linesOf = ({ sections }: DocumentValue) =>
  sections.flatMap((section): readonly { id: string; text: string }[] =>
    section.type === "list" ? section.items : "text" in section ? [section] : [],
  );
const wordsOf = (value: DocumentValue): string[] =>
  [value.title, ...linesOf(value).map(({ text }) => text)].join(" ").match(/\w+/g) ?? [];

/** The words that occur more often in `a` than in `b` */
function fewerIn(b: DocumentValue, a: DocumentValue): string[] {
  const left = wordsOf(b);
  return wordsOf(a).filter((word) => {
    const place = left.indexOf(word);
    if (place >= 0) left.splice(place, 1);
    return place < 0;
  });
}

class Story {
  readonly random: Random;
  /** The typed words, with the ids of all lines in which they have been */
  readonly typed = new Map<string, Set<string>>();
  readonly deletedWords = new Set<string>();
  /** Lines that were deleted with their text. This also deletes what others write in them meanwhile. */
  readonly deletedLines = new Set<string>();
  #count = 0;

  constructor(seed: number) {
    this.random = randomFrom(seed);
  }

  pick<T>(list: readonly T[]): T {
    return list[this.random(list.length)]!;
  }

  newId(): string {
    return `n${++this.#count}`;
  }

  /** Ends with a period, as sentences do. */
  newWord(): string {
    const word = `w${1000 + this.typed.size}`;
    this.typed.set(word, new Set());
    return `${word}.`;
  }

  /** Notes where the words are. */
  see(value: DocumentValue): void {
    for (const { id, text } of linesOf(value)) {
      for (const word of text.match(/w\d{4}/g) ?? []) this.typed.get(word)!.add(id);
    }
  }

  /** Notes what a user has deleted. The text of a line may have been joined to another one first. */
  noteDeleted(before: DocumentValue, after: DocumentValue): void {
    const [old, text] = [before, after].map((value) => wordsOf(value).join(" "));
    const left = new Set(linesOf(after).map(({ id }) => id));
    const emptied = linesOf(before).flatMap((line) => (line.text.trim() ? [] : line.id));
    const gone = [...this.typed.keys()].filter((word) => old!.includes(word) && !text!.includes(word));
    for (const word of gone) this.deletedWords.add(word);
    for (const id of [...emptied, ...gone.flatMap((word) => [...this.typed.get(word)!])]) {
      if (!left.has(id)) this.deletedLines.add(id);
    }
  }

  /** Types a word, continues one or deletes one. */
  editText(text: string, mayDelete: boolean): string {
    const words = text.split(" ").filter(Boolean);
    const place = this.random(words.length + 1);
    const action = this.random(5);
    if (action === 0 && words[place]) words[place] += this.newWord();
    else if (action === 1 && words[place] && mayDelete) words.splice(place, 1);
    else words.splice(place, 0, this.newWord());
    return words.join(" ");
  }

  edit(value: DocumentValue, mayDelete: boolean): DocumentValue {
    const sections = [...value.sections];
    const at = this.random(sections.length);
    const section = sections[at]!;
    const action = this.random(12);
    if (action === 0) return { title: this.editText(value.title, mayDelete), sections };
    if (section.type === "list") {
      const items = [...section.items];
      const place = this.random(items.length);
      const item = items[place]!;
      if (action === 1) items.splice(place + 1, 0, { id: this.newId(), text: this.newWord(), checked: false });
      else if (action === 2 && mayDelete && items.length > 1) items.splice(place, 1);
      else if (action === 3) items[place] = { ...item, checked: !item.checked };
      else if (action !== 4) items[place] = { ...item, text: this.editText(item.text, mayDelete) };
      sections[at] = { ...section, items };
      if (action === 4) {
        // A pasted paragraph divides the list.
        const below = items.splice(place + 1);
        const pasted = { id: this.newId(), type: "paragraph", text: this.newWord() } as const;
        sections.splice(at + 1, 0, pasted, ...(below.length ? [{ ...section, id: this.newId(), items: below }] : []));
      }
    } else if (section.type !== "bookmark") {
      const before = sections[at - 1];
      const words = section.text.split(" ");
      const cut = this.random(words.length + 1);
      if (action === 1) {
        const [first, second] = [words.slice(0, cut).join(" "), words.slice(cut).join(" ")];
        sections.splice(at, 1, { ...section, text: first }, { id: this.newId(), type: "paragraph", text: second });
      } else if (action === 2 && mayDelete && before && "text" in before) {
        sections.splice(at - 1, 2, { ...before, text: `${before.text} ${section.text}` });
      } else if (action === 3 && mayDelete && sections.length > 1) sections.splice(at, 1);
      else if (action === 4) sections[at] = { ...section, type: this.pick(["quote", "heading"] as const) };
      else sections[at] = { ...section, text: this.editText(section.text, mayDelete) };
    }
    return { title: value.title, sections };
  }
}

/** Edits a new document with the content `START` in this many windows. */
export async function writeTogether(
  server: DocumentServer,
  seed: number,
  { mayDelete, windowCount = 3 }: { mayDelete: boolean; windowCount?: number },
): Promise<void> {
  const story = new Story(seed);
  const { random } = story;

  /** Requests and answers on their way. Each step may let one arrive. */
  const air: (() => void)[] = [];
  let isCalm = false;
  const travel = () => new Promise<void>((resolve) => air.push(resolve));
  const mayFail = () => {
    if (!isCalm && random(4) === 0) throw new Error("No network.");
  };
  const exchange = async (base: DocumentSnapshot, ask: () => DocumentResponse | Promise<DocumentResponse>) => {
    await travel();
    mayFail();
    const answer = await ask();
    await travel();
    mayFail();
    return applyDocumentResponse(base, answer);
  };
  const arrive = async () => {
    if (air.length) air.splice(random(air.length), 1)[0]!();
    await new Promise(setImmediate);
  };

  const snapshot = applyDocumentResponse(EMPTY, await server.answer(0));
  const windows = Array.from({ length: windowCount }, () => ({
    undo: undefined as SectionChanges | undefined,
    queue: new DocumentAutosave({
      snapshot: { ...snapshot },
      load: (base = EMPTY) => exchange(base, () => server.answer(base.revision)),
      save: (base, patch) => {
        base.pendingSave = {} as DocumentPost;
        return exchange(base, () => server.save(base.revision, patch));
      },
      onValue: (value) => story.see(value),
      onState: () => {},
      delay: 1e9,
    }),
  }));

  for (let step = 0; step < 250; step++) {
    const window = story.pick(windows);
    const { queue, undo } = window;
    const action = random(10);
    if (action < 3) {
      const before = queue.value;
      const isUndo = action === 0 && mayDelete && undo !== undefined;
      const after = isUndo ? applySectionChanges(before, undo, "before") : story.edit(before, mayDelete);
      if (!after.sections.length) continue;
      if (isUndo) {
        // Undo only removes the user's own edits.
        const own = fewerIn({ title: undo.before.title, sections: undo.before.sections }, { ...undo.after });
        expect(own).toEqual(expect.arrayContaining(fewerIn(after, before)));
      }
      story.see(after);
      story.noteDeleted(before, after);
      window.undo = isUndo ? undefined : describeSectionChanges(before, after);
      queue.change(after);
    } else if (action === 3) void queue.flush();
    else if (action === 4) void queue.refresh();
    else if (action === 5 && random(5) === 0) void queue.rebase();
    else await arrive();
  }

  isCalm = true;
  const agree = () => new Set(windows.map(({ queue }) => JSON.stringify(queue.value))).size === 1;
  for (let round = 0; round < 20 && (round < 2 || !agree()); round++) {
    for (const { queue } of windows) {
      let isDone = false;
      void queue.refresh().then(() => {
        isDone = true;
      });
      while (!isDone) await arrive();
    }
  }
  const stored = applyDocumentResponse(EMPTY, await server.answer(0)).value;
  for (const { queue } of windows) {
    expect(queue.dirty).toBe(false);
    expect(queue.value).toEqual(stored);
    queue.destroy();
  }
  const text = wordsOf(stored).join(" ");
  const isDeleted = (word: string) =>
    story.deletedWords.has(word) || [...story.typed.get(word)!].some((id) => story.deletedLines.has(id));
  if (!mayDelete) expect(story.deletedLines.size).toBe(0);
  const stays = wordsOf(stored);
  expect(stays.filter((word, index) => stays.indexOf(word) < index)).toEqual([]);
  expect([...story.typed.keys()].filter((word) => !text.includes(word) && !isDeleted(word))).toEqual([]);
  for (const { text } of linesOf(stored)) expect(text.replaceAll(/\w+\./g, "").trim()).toBe("");
}
