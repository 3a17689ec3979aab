/** A line that says what has just been done on the onboarding page, or why it was not. */
import { showText } from "./texts.ts";

/** Shows a text on the line; the empty text clears it. */
export function showStatus(line: HTMLElement, text: string, isError = false): void {
  showText(line, text);
  line.classList.toggle("error", isError);
}

/** Shows what failed, in words for people. The failure's own words are for those who look for its cause. */
export function showFailure(line: HTMLElement, error: unknown, text: string): void {
  console.error(text, error);
  showStatus(line, text, true);
}
