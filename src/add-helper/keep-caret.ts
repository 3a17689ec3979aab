/** Keeps the caret in place when code changes a field in which the user may be typing. */

/** Changes the text of a field and keeps the caret at its character. */
export function keepCaret(field: HTMLInputElement | HTMLTextAreaElement, write: () => void): void {
  const { selectionDirection, selectionEnd, selectionStart, value: before } = field;
  write();
  const { value } = field;
  if (value === before || selectionStart === null || field !== document.activeElement) return;
  let same = 0;
  while (same < Math.min(before.length, value.length) && before.at(-1 - same) === value.at(-1 - same)) same++;
  // Positions before the change stay the same; those after it keep their distance to the end.
  const follow = (place: number) =>
    before.length - place <= same ? value.length - (before.length - place) : Math.min(place, value.length);
  field.setSelectionRange(follow(selectionStart), follow(selectionEnd!), selectionDirection ?? undefined);
}
