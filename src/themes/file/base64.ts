/** Converts between bytes and Base64, for pictures in themes and for themes as text. Also runs outside browsers. */

/** How many characters to convert at a time, because each is passed as an argument */
const SLICE = 32_768;

/** Ignores white space and a missing "=" at the end. Throws for anything else that isn't Base64. */
export function bytesFromBase64(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let place = 0; place < bytes.length; place++) bytes[place] = characters.charCodeAt(place);
  return bytes;
}

export function bytesToBase64(bytes: Uint8Array): string {
  let characters = "";
  for (let place = 0; place < bytes.length; place += SLICE) {
    // Spread syntax would take five times as long.
    characters += Reflect.apply(String.fromCharCode, null, bytes.subarray(place, place + SLICE));
  }
  return btoa(characters);
}

/** Whether a text is complete Base64, without white space */
export function isBase64(text: string): boolean {
  if (!text || text.length % 4) return false;
  const end = text.endsWith("==") ? -2 : text.endsWith("=") ? -1 : undefined;
  // Searches for invalid characters. A pattern with a repeated group would overflow the stack for a picture of several
  // megabytes.
  return !/[^A-Za-z0-9+/]/.test(text.slice(0, end));
}
