/** Text areas that hold a single line of text, which wraps where a one-line field would cut it. */

const LINE_BREAKS = /\s*[\r\n]+\s*/g;
const hasLineBreak = (text: string) => /[\r\n]/.test(text);

export function asOneLine(text: string): string {
  return text.replace(LINE_BREAKS, " ");
}

/** Keeps line breaks out of a field. Called before anything else listens to its edits. */
export function keepOneLine(field: HTMLTextAreaElement): void {
  field.addEventListener("keydown", (event) => {
    if (event.key !== "Enter" || event.isComposing) return;
    event.preventDefault();
    // As in every one-line field.
    if (!event.repeat) field.form?.requestSubmit();
  });
  field.addEventListener(
    "paste",
    (event) => {
      const text = event.clipboardData?.getData("text/plain") ?? "";
      if (field.readOnly || !hasLineBreak(text)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // Like typed text, so that it can be undone.
      document.execCommand("insertText", false, asOneLine(text).trim());
    },
    true,
  );
  field.addEventListener(
    "input",
    () => {
      // What was dropped, or put in by a program.
      if (!hasLineBreak(field.value)) return;
      const end = asOneLine(field.value.slice(0, field.selectionEnd)).length;
      field.value = asOneLine(field.value);
      field.setSelectionRange(end, end);
    },
    true,
  );
}
