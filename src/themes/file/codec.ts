/**
 * A theme file can be JSON, gzipped JSON, or Base64 of the gzipped JSON with a fixed prefix. Reading accepts all three;
 * writing creates the bytes for downloads and the text for the account server.
 */
import { bytesFromBase64, bytesToBase64 } from "./base64.ts";
import { THEME_MAX_JSON_BYTES, type ThemeFile } from "./schema.ts";
import { serializeThemeFile } from "./writer.ts";

/** The prefix of saved themes. It must never change. */
export const THEME_TEXT_FORM_PREFIX = "dovenix-theme+gzip;base64,";
export const THEME_MIME_TYPE = "application/dovenix-theme";

export interface DecodedThemeFileInput {
  /** The JSON text, not yet parsed */
  text: string;
  format: "gzip" | "gzip-base64" | "json";
  /** 0 for plain JSON */
  compressedBytes: number;
}

export interface CompressedThemeFile {
  format: "gzip";
  /** The length of the JSON text */
  jsonBytes: number;
  compressedBytes: number;
  /** Including the prefix */
  base64: string;
  /** For downloads */
  blob: Blob;
}

export interface ThemeSizeLimit {
  /** The maximum length of the JSON text */
  maxJsonBytes?: number;
}

function isGzipBytes(bytes: Uint8Array): boolean {
  return bytes[0] === 0x1f && bytes[1] === 0x8b;
}

/** In bytes. Each piece is decompressed completely before the limit is checked, to up to a thousand times its size. */
const PIECE = 8192;

function inPieces(bytes: Uint8Array<ArrayBuffer>): ReadableStream<Uint8Array<ArrayBuffer>> {
  let place = 0;
  return new ReadableStream({
    pull(controller) {
      if (place < bytes.length) controller.enqueue(bytes.subarray(place, place + PIECE));
      else controller.close();
      place += PIECE;
    },
  });
}

/** Stops as soon as the text exceeds the limit, because a small file can decompress to any size. */
async function inflateThemeBytes(bytes: Uint8Array<ArrayBuffer>, limit: number): Promise<string> {
  if (typeof DecompressionStream === "undefined") throw new Error("This runtime cannot read compressed theme files.");
  const reader = inPieces(bytes).pipeThrough(new DecompressionStream("gzip")).getReader();
  const decoder = new TextDecoder();
  let text = "";
  for (let isDone = false; !isDone; ) {
    const { done, value } = await reader.read();
    isDone = done;
    text += decoder.decode(value, { stream: !done });
    if (text.length > limit) {
      // The rest isn't needed, nor is the result of canceling.
      reader.cancel().catch(() => {});
      throw new Error("The theme file is larger than the accepted size.");
    }
  }
  return text;
}

/** The JSON text of a theme file of any format. Rejects if it can't be decompressed. */
export async function decodeThemeFileInput(
  input: unknown,
  options: ThemeSizeLimit = {},
): Promise<DecodedThemeFileInput> {
  const limit = options.maxJsonBytes || THEME_MAX_JSON_BYTES;
  if (input instanceof ArrayBuffer || input instanceof Uint8Array) {
    const bytes = new Uint8Array(input as ArrayBuffer);
    if (!isGzipBytes(bytes)) return { text: new TextDecoder().decode(bytes), format: "json", compressedBytes: 0 };
    return { text: await inflateThemeBytes(bytes, limit), format: "gzip", compressedBytes: bytes.length };
  }
  const text = input ? String(input) : "";
  if (!text.startsWith(THEME_TEXT_FORM_PREFIX)) return { text, format: "json", compressedBytes: 0 };
  const bytes = bytesFromBase64(text.slice(THEME_TEXT_FORM_PREFIX.length));
  return { text: await inflateThemeBytes(bytes, limit), format: "gzip-base64", compressedBytes: bytes.length };
}

/** A theme file as gzipped bytes and as text */
export async function encodeCompressedThemeFile(file: ThemeFile): Promise<CompressedThemeFile> {
  const json = serializeThemeFile(file);
  if (typeof CompressionStream === "undefined") throw new Error("This runtime cannot create compressed theme files.");
  const stream = new Blob([json]).stream().pipeThrough(new CompressionStream("gzip"));
  const bytes = new Uint8Array(await new Response(stream).arrayBuffer());
  return {
    format: "gzip",
    jsonBytes: json.length,
    compressedBytes: bytes.length,
    base64: THEME_TEXT_FORM_PREFIX + bytesToBase64(bytes),
    blob: new Blob([bytes], { type: THEME_MIME_TYPE }),
  };
}
