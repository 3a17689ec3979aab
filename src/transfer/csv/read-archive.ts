/**
 * Unpacks the tables of an archive. It is untrusted: its declared sizes are ignored, and its names are only used to
 * select files.
 */
import { Unzip, UnzipInflate } from "fflate";

const MAX_FILES = 1000;
/** In bytes, unpacked */
const MAX_BYTES = 200 * 1024 * 1024;
/** In packed bytes, which can become a thousand times as many */
const SLICE = 16 * 1024;

export function isArchive(bytes: Uint8Array): boolean {
  return bytes[0] === 0x50 && bytes[1] === 0x4b && bytes[2] === 3 && bytes[3] === 4;
}

/** The contents of its CSV files in order. `nextTurn` is called between slices, to keep the page responsive. */
export async function readArchive(
  archive: Uint8Array,
  nextTurn: () => Promise<void> | undefined,
  mostBytes = MAX_BYTES,
): Promise<Uint8Array[]> {
  const files: Uint8Array[][] = [];
  let size = 0;
  let entries = 0;
  const unzip = new Unzip((file) => {
    if (++entries > MAX_FILES) throw new Error("This archive contains too many files.");
    if (!/\.csv$/i.test(file.name) || file.name.startsWith("__MACOSX/")) return;
    const parts: Uint8Array[] = [];
    files.push(parts);
    file.ondata = (error, part) => {
      if (error) throw error;
      size += part.length;
      if (size > mostBytes) throw new Error("This archive is too large when unpacked.");
      parts.push(part);
    };
    file.start();
  });
  unzip.register(UnzipInflate);
  for (let at = 0; at < archive.length; at += SLICE) {
    unzip.push(archive.subarray(at, at + SLICE), at + SLICE >= archive.length);
    await nextTurn();
  }
  return Promise.all(files.map(async (parts) => new Uint8Array(await new Blob(parts as BlobPart[]).arrayBuffer())));
}
