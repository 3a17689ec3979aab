/** A line in the onboarding page that says what has been done, or why something has failed. */
import { showText } from "./texts.ts";

/** Shows a text in the line; "" clears it. */
export function showStatus(line: HTMLElement, text: string, isError = false): void {
  showText(line, text);
  line.classList.toggle("error", isError);
}

/** Shows what failed in a text for the user, and logs the error itself. */
export function showFailure(line: HTMLElement, error: unknown, text: string): void {
  console.error(text, error);
  showStatus(line, text, true);
}
