/** A window in which a test writes in a text document: an account's window with the document's own panel. */
import { locateStackItem } from "../../shared/bookmarks/index.ts";
import type { PostOf, ProcedureName } from "../../shared/protocol/index.ts";
import { SectionLockSession } from "../../src/documents/locks/index.ts";
import { type DocumentSection, type DocumentValue, newDocumentId } from "../../src/documents/model/index.ts";
import { ContinuousDocumentView } from "../../src/documents/panel/index.ts";
import {
  convertTextContent,
  flushTextDocuments,
  followOpenDocuments,
  mountTextDocument,
  restoreUnsavedDocumentChanges,
  unlockTextDocuments,
} from "../../src/documents/store/index.ts";
import { encryptionHooks } from "../../src/encryption/index.ts";
import { callProcedure } from "../../src/server/requests/index.ts";
import { waitForSaves } from "../../src/server/state/index.ts";
import { owner } from "../encryption/client.ts";
import { randomNumbers } from "../sync/random.ts";

declare global {
  interface Window {
    writer: Writer;
  }
}

const account = owner.state;

type OpenDocument = NonNullable<Awaited<ReturnType<typeof mountTextDocument>>>;
let open: OpenDocument | undefined;

followOpenDocuments(new AbortController().signal);
Object.assign(encryptionHooks, { convertTextContent, flushTextDocuments, unlockTextDocuments });

/** Returns the value with an additional word at a random position. */
function withWord({ sections, title }: DocumentValue, word: string, random: (limit: number) => number): DocumentValue {
  const insert = (text: string) => {
    const words = text.split(" ").filter(Boolean);
    words.splice(random(words.length + 1), 0, word);
    return words.join(" ");
  };
  const action = random(8);
  if (action === 0) return { title: insert(title), sections };
  const at = random(sections.length);
  const section = sections[at]!;
  const next = [...sections];
  if (action === 1) next.splice(at, 0, { id: newDocumentId(), type: "paragraph", text: word });
  else if (section.type === "list") {
    const place = random(section.items.length);
    const items = section.items.map((item, index) => (index === place ? { ...item, text: insert(item.text) } : item));
    next[at] = { ...section, items };
  } else if ("text" in section) next[at] = { ...section, text: insert(section.text) } as DocumentSection;
  return { title, sections: next };
}

const writer = {
  post: <Name extends ProcedureName>(name: Name, fields: PostOf<Name>, path = "") =>
    callProcedure(name, fields, { url: path ? account.url().replace(/\/bookmarks\/.*/, path) : account.url() }),

  /** Opens a document in its own panel. */
  async open(stackId: number): Promise<void> {
    const body = document.createElement("div");
    document.body.append(body);
    const stack = locateStackItem(account.stack, stackId)!.item;
    open = await mountTextDocument(body, stack, {
      makeView: (options) => new ContinuousDocumentView(options),
      makeLocks: (document) => new SectionLockSession(document),
    });
    if (!open?.view?.editable) throw new Error("This document can't be edited.");
  },

  /**
   * Adds words at random positions. Returns those that were accepted, because sections that others are editing are
   * locked.
   */
  async write(count: number, seed: number): Promise<string[]> {
    const random = randomNumbers(seed);
    const taken: string[] = [];
    for (let index = 0; index < count; index++) {
      const word = `w${seed}x${index}e`;
      const { core } = open!.view as ContinuousDocumentView;
      // The manager closes all panels before it reloads the page.
      if (!account.unloading && !core.readOnly && core.commit(withWord(core.value, word, random))) {
        taken.push(word);
        // The page may be closed during this loop.
        sessionStorage.setItem("words", `${sessionStorage.getItem("words") ?? ""} ${word}`);
      }
      await new Promise((resolve) => setTimeout(resolve, random(80)));
    }
    return taken;
  },

  /** Saves, applies what others have saved, and returns the content of the document. */
  async catchUp(): Promise<string> {
    await waitForSaves();
    await open!.autosave.refresh();
    return JSON.stringify(open!.view!.core.value);
  },

  /** Returns all words that this window has accepted. */
  words: () => sessionStorage.getItem("words")?.trim().split(" ") ?? [],

  isSaved: async () => (await waitForSaves({ withKept: true })) === 0,
  restoreUnsavedDocumentChanges,
  isShared: () => open!.sharing !== null,
};

export type Writer = typeof writer;

window.writer = writer;
