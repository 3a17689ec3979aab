/** A line that says what has just been done on the onboarding page, or why it was not. */
import { showText } from "./texts.ts";

/** Shows a text on the line; the empty text clears it. */
export function showStatus(line: HTMLElement, text: string, isError = false): void {
  showText(line, text);
  line.classList.toggle("error", isError);
}

/** Shows why something failed: in the failure's own words where it has any. */
export function showFailure(line: HTMLElement, error: unknown, text: string): void {
  showStatus(line, (error instanceof Error && error.message) || text, true);
}
