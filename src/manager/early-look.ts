/**
 * Large accounts, while they arrive. The server names the first folder before all others, so its rows can be shown while tens of
 * megabytes are still on their way. What somebody clicks meanwhile happens as soon as the rest is there.
 */
import type { StackMap } from "../../shared/bookmarks/index.ts";
import type { LoadAnswer } from "../../shared/protocol/index.ts";

/** In characters: what is smaller is there before anybody could look, and read before anybody could notice. */
const PIECE = 200_000;

/** Behind the first folder's last item, the next folder's first one. No text of an item can hold this unescaped. */
const NEXT_FOLDER = /\]\}(?=,"\d+":\{"\d+":\[\{)/;
const FIRST_FOLDER = /"stack":\{(?:"-1":\{.*?\]\},)?"0":\{/;

/** The answer with the first folder alone, if its beginning has that much; otherwise nothing. */
export function beginningOf(text: string): LoadAnswer | undefined {
  const start = FIRST_FOLDER.exec(text);
  if (!start) return undefined;
  const from = start.index + start[0].length;
  const end = NEXT_FOLDER.exec(text.slice(from));
  if (!end) return undefined;
  try {
    // Closes the folder, the tree and the answer.
    const answer = JSON.parse(`${text.slice(0, from + end.index)}]}}}`) as Partial<LoadAnswer>;
    // In another order there is nothing to be seen yet.
    return answer.hash && answer.settings ? (answer as LoadAnswer) : undefined;
  } catch {
    return undefined;
  }
}

/** Where the tree begins. */
const TREE = /"stack":\{(?="-?\d+":\{)/;
/** A folder behind the first one. */
const FURTHER_FOLDER = /"[1-9]\d*":\{"\d+":\[\{/y;
const FOLDER_END = "}]},";

function treeStart(text: string): number {
  const found = TREE.exec(text);
  return found ? found.index + found[0].length : -1;
}

/** Where the next further folder begins, at a place or behind it; -1 when there is none yet. */
function furtherFolder(text: string, from: number): number {
  for (let end = text.indexOf(FOLDER_END, from); end >= 0; end = text.indexOf(FOLDER_END, end + 1)) {
    FURTHER_FOLDER.lastIndex = end + FOLDER_END.length;
    if (FURTHER_FOLDER.test(text)) return end + FOLDER_END.length;
  }
  return -1;
}

/** What arrives while the page is busy comes as one, and decoding takes longer than all that follows. */
async function* piecesOf(response: Response): AsyncGenerator<Uint8Array> {
  for await (const part of response.body ?? []) {
    for (let at = 0; at < part.length; at += PIECE) yield part.subarray(at, at + PIECE);
  }
}

/** Reads the answer to a load. Its tree is taken in piece by piece: megabytes at once would hold up the page. */
export class AccountReader {
  readonly #look: (beginning: LoadAnswer) => void;
  readonly #nextTurn: () => Promise<void> | undefined;
  #tree: StackMap = {};

  /**
   * `look` gets the beginning of the answer, as soon as that is worth a look; `nextTurn` is asked after each piece, and lets others
   * work (`takeTurns`).
   */
  constructor(look: (beginning: LoadAnswer) => void, nextTurn: () => Promise<void> | undefined) {
    this.#look = look;
    this.#nextTurn = nextTurn;
  }

  /** Answers the text without the folders that have been taken in. */
  async read(response: Response): Promise<string> {
    // A repeated request brings all of it anew.
    this.#tree = {};
    const decoder = new TextDecoder();
    let head = "";
    let text = "";
    let enough = PIECE;
    let isShown = false;
    for await (const part of piecesOf(response)) {
      text += decoder.decode(part, { stream: true });
      while (text.length >= enough) {
        const beginning = isShown || head ? undefined : beginningOf(text);
        if (beginning) {
          this.#look(beginning);
          isShown = true;
        }
        const end = furtherFolder(text, PIECE);
        const start = head ? 0 : treeStart(text);
        if (end < 0 || start < 0) {
          // Each time twice as much, so that a long folder isn't searched again and again.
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

  /** Gives the answer, once it is read, the rest of its tree. */
  complete<Answer extends object>(answer: Answer): Answer {
    if ("stack" in answer) Object.assign(answer, { stack: Object.assign(this.#tree, answer.stack) });
    return answer;
  }
}

/**
 * Keeps clicks on items back until the signal is aborted. The returned function ends that before, lets the last of them
 * happen, and answers whether there was one.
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
  // Ahead of everybody who listens in the page.
  window.addEventListener("click", hold, { capture: true, signal: AbortSignal.any([signal, released.signal]) });
  return () => {
    released.abort();
    held?.click();
    return held !== undefined;
  };
}
