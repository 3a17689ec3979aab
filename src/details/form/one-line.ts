/** Text areas for a single line of text, which can wrap instead of being cut off */

const LINE_BREAKS = /\s*[\r\n]+\s*/g;
const hasLineBreak = (text: string) => /[\r\n]/.test(text);

export function asOneLine(text: string): string {
  return text.replace(LINE_BREAKS, " ");
}

/** Prevents line breaks in a field. Call this before adding other listeners for its edits. */
export function preventLineBreaks(field: HTMLTextAreaElement): void {
  field.addEventListener("keydown", (event) => {
    if (event.key !== "Enter" || event.isComposing) return;
    event.preventDefault();
    // As in all single-line fields
    if (!event.repeat) field.form?.requestSubmit();
  });
  field.addEventListener(
    "paste",
    (event) => {
      const text = event.clipboardData?.getData("text/plain") ?? "";
      if (field.readOnly || !hasLineBreak(text)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // Inserted like typed text, so that it can be undone
      document.execCommand("insertText", false, asOneLine(text).trim());
    },
    true,
  );
  field.addEventListener(
    "input",
    () => {
      // Text that was dropped or inserted by a program
      if (!hasLineBreak(field.value)) return;
      const end = asOneLine(field.value.slice(0, field.selectionEnd)).length;
      field.value = asOneLine(field.value);
      field.setSelectionRange(end, end);
    },
    true,
  );
}
