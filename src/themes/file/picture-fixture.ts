/** Small pictures for tests and benchmarks. Their headers are valid, the rest is filler. */
import { bytesToBase64 } from "./base64.ts";

const word = (value: number) => [value >>> 24, value >>> 16, value >>> 8, value].map((byte) => byte & 255);

/** The beginning of a PNG picture of this size, padded to `bytes` */
export function pngOf(width: number, height: number, bytes = 67): string {
  const start = [0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52];
  const head = [...start, ...word(width), ...word(height), 8, 6, 0];
  const rest = bytes - head.length;
  const end = ["", "AA==", "AAA="][rest % 3];
  return `${bytesToBase64(Uint8Array.from(head))}${"AAAA".repeat(rest / 3)}${end}`;
}

/** A JPEG picture in which `notes` bytes of camera metadata come before the size */
export function jpegOf(width: number, height: number, notes: number): string {
  const segments = Array.from({ length: Math.ceil(notes / 60_000) }, () => [
    ...[0xff, 0xe1, 60_000 >> 8, 60_000 & 255],
    ...new Array<number>(59_998).fill(0),
  ]).flat();
  const frame = [0xff, 0xc0, 0, 17, 8, height >> 8, height & 255, width >> 8, width & 255, 3];
  return bytesToBase64(Uint8Array.from([0xff, 0xd8, ...segments, ...frame]));
}
