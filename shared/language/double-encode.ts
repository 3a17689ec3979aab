/** Encodes a value for a field that the server decodes twice in addition to the form encoding. */
export function doubleEncodeURIComponent(text: string): string {
  return encodeURIComponent(encodeURIComponent(text));
}
