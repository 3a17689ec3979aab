/** Encodes a value for a field that the server decodes twice more than its form. */
export function doubleEncodeURIComponent(text: string): string {
  return encodeURIComponent(encodeURIComponent(text));
}
