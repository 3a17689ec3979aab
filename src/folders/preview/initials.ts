/** Replaces the icon of a link: the first letters of its first two words, or its first character */
export function initialsOf(label: string): string {
  const words = label.match(/[\p{L}\p{N}][\p{L}\p{N}\p{M}]*/gu) ?? [label.trim()];
  return words
    .slice(0, 2)
    .map(([first = ""]) => first)
    .join("")
    .toUpperCase();
}
