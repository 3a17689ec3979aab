/** Bytes as Base64 text, for pictures within themes and for themes as text. Runs wherever themes are read, browser or not. */

/** So many characters become one text at a time: each is an argument of its own. */
const SLICE = 32_768;

/** Blanks count for nothing, and the end may lack its "="; anything else that is no Base64 throws. */
export function bytesFromBase64(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let place = 0; place < bytes.length; place++) bytes[place] = characters.charCodeAt(place);
  return bytes;
}

export function bytesToBase64(bytes: Uint8Array): string {
  let characters = "";
  for (let place = 0; place < bytes.length; place += SLICE) {
    // Spreading the bytes would take five times as long.
    characters += Reflect.apply(String.fromCharCode, null, bytes.subarray(place, place + SLICE));
  }
  return btoa(characters);
}

/** Whether a text is complete Base64, without blanks. */
export function isBase64(text: string): boolean {
  if (!text || text.length % 4) return false;
  const end = text.endsWith("==") ? -2 : text.endsWith("=") ? -1 : undefined;
  // Looks for what doesn't belong there: a repeated group would end with a full stack on a picture of some megabytes.
  return !/[^A-Za-z0-9+/]/.test(text.slice(0, end));
}
