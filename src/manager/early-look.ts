/**
 * Shows a large account while it is still loading. The server sends the first folder before all others, so its rows can
 * be shown while tens of megabytes are still on their way. Clicks are carried out as soon as the rest is there.
 */
import type { StackMap } from "../../shared/bookmarks/index.ts";
import type { LoadAnswer } from "../../shared/protocol/index.ts";

/** In characters. Smaller accounts load so quickly that this isn't worthwhile. */
const PIECE = 200_000;

/**
 * The end of the first folder and the beginning of the next one. Texts of items can't contain this, because they are
 * escaped.
 */
const NEXT_FOLDER = /\]\}(?=,"\d+":\{"\d+":\[\{)/;
const FIRST_FOLDER = /"stack":\{(?:"-1":\{.*?\]\},)?"0":\{/;

/** The beginning of an answer with only the first folder, if it has arrived; otherwise undefined */
export function parseAnswerStart(text: string): LoadAnswer | undefined {
  const start = FIRST_FOLDER.exec(text);
  if (!start) return undefined;
  const from = start.index + start[0].length;
  const end = NEXT_FOLDER.exec(text.slice(from));
  if (!end) return undefined;
  try {
    // Adds the missing brackets.
    const answer = JSON.parse(`${text.slice(0, from + end.index)}]}}}`) as Partial<LoadAnswer>;
    // If the server has sent the members in another order, nothing can be shown yet.
    return answer.hash && answer.settings ? (answer as LoadAnswer) : undefined;
  } catch {
    return undefined;
  }
}

/** The beginning of the tree */
const TREE = /"stack":\{(?="-?\d+":\{)/;
/** The beginning of another folder */
const FURTHER_FOLDER = /"[1-9]\d*":\{"\d+":\[\{/y;
const FOLDER_END = "}]},";

function treeStart(text: string): number {
  const found = TREE.exec(text);
  return found ? found.index + found[0].length : -1;
}

/** The position of the next folder; -1 if it hasn't arrived yet */
function furtherFolder(text: string, from: number): number {
  for (let end = text.indexOf(FOLDER_END, from); end >= 0; end = text.indexOf(FOLDER_END, end + 1)) {
    FURTHER_FOLDER.lastIndex = end + FOLDER_END.length;
    if (FURTHER_FOLDER.test(text)) return end + FOLDER_END.length;
  }
  return -1;
}

/**
 * Yields smaller pieces, because data that arrives while the page is busy comes as one, and would take too long to
 * decode.
 */
async function* piecesOf(response: Response): AsyncGenerator<Uint8Array> {
  for await (const part of response.body ?? []) {
    for (let at = 0; at < part.length; at += PIECE) yield part.subarray(at, at + PIECE);
  }
}

/** Reads an account's data. The tree is parsed piece by piece, so that the page stays responsive. */
export class AccountReader {
  readonly #look: (beginning: LoadAnswer) => void;
  readonly #nextTurn: () => Promise<void> | undefined;
  #tree: StackMap = {};

  /**
   * `look` is called with the beginning of the answer as soon as it can be shown; `nextTurn` is awaited after each
   * piece (`startLongTask`).
   */
  constructor(look: (beginning: LoadAnswer) => void, nextTurn: () => Promise<void> | undefined) {
    this.#look = look;
    this.#nextTurn = nextTurn;
  }

  /** Resolves with the text without the folders that were already parsed. */
  async read(response: Response): Promise<string> {
    // A repeated request starts again from the beginning.
    this.#tree = {};
    const decoder = new TextDecoder();
    let head = "";
    let text = "";
    let enough = PIECE;
    let isShown = false;
    for await (const part of piecesOf(response)) {
      text += decoder.decode(part, { stream: true });
      while (text.length >= enough) {
        const beginning = isShown || head ? undefined : parseAnswerStart(text);
        if (beginning) {
          this.#look(beginning);
          isShown = true;
        }
        const end = furtherFolder(text, PIECE);
        const start = head ? 0 : treeStart(text);
        if (end < 0 || start < 0) {
          // Twice as much each time, so that a long folder isn't searched over and over.
          enough = text.length * 2;
          break;
        }
        if (!head) head = text.slice(0, start);
        Object.assign(this.#tree, JSON.parse(`{${text.slice(start, end - 1)}}`));
        text = text.slice(end);
        enough = PIECE;
        await this.#nextTurn();
      }
      await this.#nextTurn();
    }
    return head + text + decoder.decode();
  }

  /** Adds the rest of the tree to the parsed answer. */
  complete<Answer extends object>(answer: Answer): Answer {
    if ("stack" in answer) Object.assign(answer, { stack: Object.assign(this.#tree, answer.stack) });
    return answer;
  }
}

/**
 * Holds back clicks on items until the signal aborts. The returned function ends this earlier, carries out the last
 * click, and returns whether there was one.
 */
export function holdClicks(signal: AbortSignal): () => boolean {
  const released = new AbortController();
  let held: HTMLElement | undefined;
  const hold = (event: MouseEvent) => {
    const control = (event.target as Element).closest<HTMLElement>("#menuStack :is(.menuItem, .stackBarAction)");
    if (!control) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    held = control;
  };
  // Before all other listeners of the page
  window.addEventListener("click", hold, { capture: true, signal: AbortSignal.any([signal, released.signal]) });
  return () => {
    released.abort();
    held?.click();
    return held !== undefined;
  };
}
