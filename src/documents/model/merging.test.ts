/**
 * Three windows write in the same sections, while saves are late, refused or answered into nothing. In the end all agree, and every
 * word is there that was typed and not deleted.
 */
import { expect, test } from "vitest";
import { documentCodes } from "../../../shared/protocol/index.ts";
import { DocumentAutosave } from "./document-autosave.ts";
import type { DocumentRow } from "./document-rows.ts";
import {
  applyDocumentResponse,
  type DocumentResponse,
  type DocumentSnapshot,
  type SectionPatch,
} from "./document-snapshot.ts";
import type { DocumentSection, DocumentValue } from "./document-value.ts";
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

/** Keeps the rows as the account server does: an older revision is no conflict while the patch's own sections are as they were. */
class Server {
  rows: DocumentRow[] = [];
  title = "";
  titleRevision = 0;
  revision = 1;
  readonly done = new Set<SectionPatch>();

  answer(since: number): DocumentResponse {
    const { revision, title } = this;
    const rows = this.rows.filter((row) => row.revision! > since);
    const order = this.rows.map((row) => row.id);
    return { rows, title, revision, order, ete_index: 0, structure_revision: revision, metadata: "" };
  }

  save(since: number, patch: SectionPatch): DocumentResponse {
    if (this.done.has(patch)) return this.answer(since);
    const rowsOf = (id: string) => this.rows.filter((row) => row.sectionId === id);
    const isSame = patch.sections.every(({ base, id }) => {
      const rows = rowsOf(id);
      return rows.map((row) => row.id).join() === base.join() && rows.every((row) => row.revision! <= since);
    });
    if (!isSame || (patch.title !== undefined && this.titleRevision > since)) {
      throw Object.assign(new Error("Somebody else has saved."), { code: documentCodes.conflict });
    }
    this.done.add(patch);
    this.revision++;
    if (patch.title !== undefined) [this.title, this.titleRevision] = [patch.title, this.revision];
    for (const section of patch.sections) {
      const old = rowsOf(section.id);
      const known = new Map(
        [...old, ...section.upsert.map((row) => ({ ...row, revision: this.revision }))].map((r) => [r.id, r]),
      );
      let place = this.rows.findIndex((row) => row.sectionId === section.id);
      if (place < 0 && "after" in section) {
        place = this.rows.findLastIndex((row) => row.sectionId === section.after) + 1;
        place ||= this.rows.findIndex((row) => row.sectionId === section.before);
        if (place < 0) place = this.rows.length;
      }
      this.rows.splice(place, old.length, ...section.order.map((id) => known.get(id)!));
    }
    return this.answer(since);
  }
}

const textsOf = (section: DocumentSection) =>
  section.type === "list" ? section.items.map((item) => item.text) : "text" in section ? [section.text] : [];
const wordsOf = ({ sections, title }: DocumentValue): string[] =>
  [title, ...sections.flatMap(textsOf)].join(" ").match(/\w+/g) ?? [];
const idsOf = ({ sections }: DocumentValue) =>
  sections.flatMap((section) => [section.id, ...(section.type === "list" ? section.items.map((item) => item.id) : [])]);

/** The words of which `a` has more than `b`. */
function fewerIn(b: DocumentValue, a: DocumentValue): string[] {
  const left = wordsOf(b);
  return wordsOf(a).filter((word) => {
    const place = left.indexOf(word);
    if (place >= 0) left.splice(place, 1);
    return place < 0;
  });
}

interface Typed {
  word: string;
  /**
   * The section, and in lists the item: who deletes it, or joins it to another, deletes what others write in it meanwhile. Joined
   * words have that of both paragraphs.
   */
  places: string[];
}

class Story {
  readonly random: Random;
  readonly typed: Typed[] = [];
  readonly deletedWords = new Set<string>();
  readonly deletedPlaces = new Set<string>();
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

  newWord(places: string[]): string {
    const word = `w${1000 + this.typed.length}`;
    this.typed.push({ word, places });
    return word;
  }

  /** Types, goes on with a word or deletes one. */
  editText(text: string, places: string[], mayDelete: boolean): string {
    const words = text.split(" ").filter(Boolean);
    const place = this.random(words.length + 1);
    const action = this.random(5);
    if (action === 0 && words[place]) words[place] += this.newWord(places);
    else if (action === 1 && words[place] && mayDelete) words.splice(place, 1);
    else words.splice(place, 0, this.newWord(places));
    return words.join(" ");
  }

  edit(value: DocumentValue, mayDelete: boolean): DocumentValue {
    const sections = [...value.sections];
    const at = this.random(sections.length);
    const section = sections[at]!;
    const action = this.random(12);
    if (action === 0) return { title: this.editText(value.title, [], mayDelete), sections };
    if (section.type === "list") {
      const items = [...section.items];
      const place = this.random(items.length);
      const item = items[place]!;
      if (action === 1) {
        const id = this.newId();
        items.splice(place + 1, 0, { id, text: this.newWord([section.id, id]), checked: false });
      } else if (action === 2 && mayDelete && items.length > 1) items.splice(place, 1);
      else if (action === 3) items[place] = { ...item, checked: !item.checked };
      else items[place] = { ...item, text: this.editText(item.text, [section.id, item.id], mayDelete) };
      sections[at] = { ...section, items };
    } else if (section.type !== "bookmark") {
      const before = sections[at - 1];
      const words = section.text.split(" ");
      const cut = this.random(words.length + 1);
      if (action === 1) {
        const [first, second] = [words.slice(0, cut).join(" "), words.slice(cut).join(" ")];
        sections.splice(at, 1, { ...section, text: first }, { id: this.newId(), type: "paragraph", text: second });
      } else if (action === 2 && mayDelete && before && "text" in before) {
        sections.splice(at - 1, 2, { ...before, text: `${before.text} ${section.text}` });
        for (const { places, word } of this.typed) if (section.text.includes(word)) places.push(before.id);
      } else if (action === 3 && mayDelete && sections.length > 1) sections.splice(at, 1);
      else if (action === 4) sections[at] = { ...section, type: this.pick(["quote", "heading"] as const) };
      else sections[at] = { ...section, text: this.editText(section.text, [section.id], mayDelete) };
    }
    return { title: value.title, sections };
  }
}

async function tell(seed: number, mayDelete: boolean, windowCount = 3): Promise<void> {
  const story = new Story(seed);
  const { random } = story;
  const server = new Server();
  const start: DocumentValue = {
    title: "",
    sections: [
      { id: "a", type: "paragraph", text: "" },
      { id: "l", type: "list", style: "checklist", items: [{ id: "i", text: "", checked: false }] },
      { id: "b", type: "paragraph", text: "" },
    ],
  };
  server.rows = start.sections.map((section): DocumentRow => {
    const part = { id: section.type === "list" ? "i" : "text", text: "", checked: false, end: true };
    const style = section.type === "list" ? { style: section.style } : {};
    return {
      id: `r${section.id}`,
      sectionId: section.id,
      revision: 1,
      payload: { type: section.type, ...style, parts: [part] },
    };
  });

  /** Posts and answers under way; each step may let one arrive. */
  const air: (() => void)[] = [];
  let isCalm = false;
  const travel = () => new Promise<void>((resolve) => air.push(resolve));
  const mayFail = () => {
    if (!isCalm && random(4) === 0) throw new Error("No network.");
  };
  const exchange = async (base: DocumentSnapshot, ask: () => DocumentResponse) => {
    await travel();
    mayFail();
    const answer = ask();
    await travel();
    mayFail();
    return applyDocumentResponse(base, answer);
  };
  const arrive = async () => {
    if (air.length) air.splice(random(air.length), 1)[0]!();
    await new Promise(setImmediate);
  };

  const windows = Array.from({ length: windowCount }, () => ({
    undo: undefined as SectionChanges | undefined,
    queue: new DocumentAutosave({
      snapshot: applyDocumentResponse(EMPTY, server.answer(0)),
      load: (base = EMPTY) => exchange(base, () => server.answer(base.revision)),
      save: (base, patch) => exchange(base, () => server.save(base.revision, patch)),
      onValue: () => {},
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
      const gone = fewerIn(after, before);
      if (isUndo) {
        // Undo takes back what was done here, and nobody else's words.
        const own = fewerIn({ title: undo.before.title, sections: undo.before.sections }, { ...undo.after });
        expect(own).toEqual(expect.arrayContaining(gone));
      }
      for (const word of gone) story.deletedWords.add(word);
      const left = new Set(idsOf(after));
      for (const id of idsOf(before)) if (!left.has(id)) story.deletedPlaces.add(id);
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
  const stored = applyDocumentResponse(EMPTY, server.answer(0)).value;
  for (const { queue } of windows) {
    expect(queue.dirty).toBe(false);
    expect(queue.value).toEqual(stored);
    queue.destroy();
  }
  const text = wordsOf(stored).join(" ");
  const isDeleted = ({ places, word }: Typed) =>
    places.some((place) => story.deletedPlaces.has(place)) ||
    [...story.deletedWords].some((gone) => gone.includes(word));
  const expected = story.typed.filter((typed) => !isDeleted(typed));
  if (!mayDelete) expect(story.deletedPlaces.size).toBe(0);
  // Nobody else has written: nothing that arrived without an answer stands there twice.
  if (windowCount === 1) expect(new Set(wordsOf(stored)).size).toBe(wordsOf(stored).length);
  expect(expected.map(({ word }) => word).filter((word) => !text.includes(word))).toEqual([]);
}

const SEEDS = Array.from({ length: 60 }, (_, index) => index + 1);

test.each([
  ["three windows that only write", false, 3],
  ["three windows that write, delete, join and undo", true, 3],
  ["one window on a bad network", true, 1],
])("%s", async (_, mayDelete, windowCount) => {
  for (const seed of SEEDS) {
    await tell(seed, mayDelete, windowCount).catch((cause) => Promise.reject(new Error(`seed ${seed}`, { cause })));
  }
});
