/** Static members of `q` for texts: escaping, encoding, colors and data URLs */

/** Escapes all characters that have a meaning in a regular expression. */
export function escapeRegex(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
}

/** Encodes a value for use in a URL. */
export function encode(value: string | number | boolean): string {
  return encodeURIComponent(value);
}

/** The properties of a record as "key=value&…". Values are encoded, keys aren't. */
export function queryString(record: Readonly<Record<string, string | number | boolean>>): string {
  return Object.entries(record)
    .map(([key, value]) => `${key}=${encodeURIComponent(value)}`)
    .join("&");
}

/** Converts "backgroundColor" to "background-color". */
export function dasherize(text: string): string {
  return text.replace(/([a-z])([A-Z])/g, "$1-$2").toLowerCase();
}

/** The components of a color like "#0f8" or "00ff88"; null for anything else */
export function hexToRgb(text: string): { r: number; g: number; b: number } | null {
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(text)?.[1];
  if (!digits) return null;
  const full = digits.length === 3 ? digits.replace(/./g, "$&$&") : digits;
  const [r = 0, g = 0, b = 0] = [0, 2, 4].map((start) => Number.parseInt(full.slice(start, start + 2), 16));
  return { r, g, b };
}

/** The content of a data URL with its media type. Without the Base64 marker, the text is used as it is. */
export function dataUrlToBlob(address: string): Blob {
  const marker = ";base64,";
  const isBase64 = address.includes(marker);
  const separator = isBase64 ? marker : ",";
  const end = address.indexOf(separator);
  const type = address.slice(address.indexOf(":") + 1, end);
  const text = address.slice(end + separator.length);
  if (!isBase64) return new Blob([text], { type });
  return new Blob([Uint8Array.from(atob(text), (character) => character.charCodeAt(0))], { type });
}
