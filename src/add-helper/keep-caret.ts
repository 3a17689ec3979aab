/** For texts that come into a field by themselves while somebody may be writing there. */

/** Lets a field take another text, and leaves the caret at its letter. */
export function keepCaret(field: HTMLInputElement | HTMLTextAreaElement, write: () => void): void {
  const { selectionDirection, selectionEnd, selectionStart, value: before } = field;
  write();
  const { value } = field;
  if (value === before || selectionStart === null || field !== document.activeElement) return;
  let same = 0;
  while (same < Math.min(before.length, value.length) && before.at(-1 - same) === value.at(-1 - same)) same++;
  // What stands before a change keeps its place, what stands behind it keeps its distance to the end.
  const follow = (place: number) =>
    before.length - place <= same ? value.length - (before.length - place) : Math.min(place, value.length);
  field.setSelectionRange(follow(selectionStart), follow(selectionEnd!), selectionDirection ?? undefined);
}
