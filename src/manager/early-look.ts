/**
 * A first look at large accounts. The server names the first folder before all others, so its rows can be read while tens of
 * megabytes are still on their way. What somebody clicks meanwhile happens as soon as the rest is there.
 */
import type { LoadAnswer } from "../../shared/protocol/index.ts";

/** In bytes: what is smaller is there before anybody could look. */
const LEAST_SIZE = 200_000;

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

/** Reads an answer's text, and hands over its beginning as soon as that is worth a look. */
export async function readWithEarlyLook(response: Response, look: (beginning: LoadAnswer) => void): Promise<string> {
  const parts: Uint8Array[] = [];
  let size = 0;
  let nextLook = LEAST_SIZE;
  for await (const part of response.body ?? []) {
    parts.push(part);
    size += part.length;
    if (size < nextLook) continue;
    // Each time twice as much, so that a long first folder isn't searched again and again.
    nextLook = size * 2;
    const beginning = beginningOf(textOf(parts, size));
    if (!beginning) continue;
    nextLook = Number.POSITIVE_INFINITY;
    look(beginning);
  }
  return textOf(parts, size);
}

/** Decoded as one: a text that is put together from parts takes several times as long to read. */
function textOf(parts: readonly Uint8Array[], size: number): string {
  const bytes = new Uint8Array(size);
  let end = 0;
  for (const part of parts) {
    bytes.set(part, end);
    end += part.length;
  }
  return new TextDecoder().decode(bytes);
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
