/**
 * Writes a zip archive of many small texts without compression, which would need more space than it saves. Creating it
 * must not block the page for long, even with fifty thousand files, so the table of contents is written along with the
 * files.
 */

export interface EntryAttributes {
  /** The type and permissions of the entry on Unix. Without it, the entry is written for Windows. */
  mode?: number | undefined;
}

/** In bytes: how much data is collected before it is passed to the browser as a `Blob` */
const PIECE = 256 * 1024;
/** The size of the header before a file, and of that before its name in the table of contents */
const FILE_HEAD = 30;
const CONTENTS_HEAD = 46;
/** If an archive has more entries than this, their number has to be written to a separate record. */
const MAX_ENTRIES = 0xffff;
const VERSION = 20;
const VERSION_OF_LARGE = 45;
const UNIX = 3;
/** Names are in UTF-8. */
const FLAGS = 0x0800;
const DOS_DIRECTORY = 0x10;

const CHECKSUMS = Uint32Array.from({ length: 256 }, (_, byte) => {
  let sum = byte;
  for (let bit = 0; bit < 8; bit++) sum = sum & 1 ? 0xedb88320 ^ (sum >>> 1) : sum >>> 1;
  return sum;
});

function checksum(bytes: Uint8Array): number {
  let sum = 0xffffffff;
  for (const byte of bytes) sum = CHECKSUMS[(sum ^ byte) & 0xff]! ^ (sum >>> 8);
  return ~sum >>> 0;
}

const encoder = new TextEncoder();
/** The maximum number of bytes per UTF-16 unit */
const WIDEST = 3;

/** A growing sequence of bytes */
class Bytes {
  /** The number of all bytes written so far */
  length = 0;
  readonly #parts: Blob[] = [];
  #piece = new Uint8Array(PIECE);
  #view = new DataView(this.#piece.buffer);
  #at = 0;

  /** Makes sure that this many bytes can be written without interruption. */
  reserve(length: number): void {
    if (this.#at + length <= this.#piece.length) return;
    this.#parts.push(new Blob([this.#piece.subarray(0, this.#at)]));
    this.#at = 0;
    if (length <= this.#piece.length) return;
    this.#piece = new Uint8Array(length);
    this.#view = new DataView(this.#piece.buffer);
  }

  /** Writes 2-byte numbers. */
  shorts(...values: number[]): void {
    for (const value of values) {
      this.#view.setUint16(this.#at, value, true);
      this.#move(2);
    }
  }

  /** Writes 4-byte numbers. */
  longs(...values: number[]): void {
    for (const value of values) {
      this.#view.setUint32(this.#at, value, true);
      this.#move(4);
    }
  }

  bytes(bytes: Uint8Array): void {
    this.#piece.set(bytes, this.#at);
    this.#move(bytes.length);
  }

  /** Writes a text at a distance from the current position, and returns its bytes. The position doesn't change. */
  writeAhead(text: string, distance: number): Uint8Array {
    const start = this.#at + distance;
    return this.#piece.subarray(start, start + encoder.encodeInto(text, this.#piece.subarray(start)).written);
  }

  /** Moves the position behind data that `writeAhead` has written. */
  skip(length: number): void {
    this.#move(length);
  }

  toParts(): Blob[] {
    return [...this.#parts, new Blob([this.#piece.subarray(0, this.#at)])];
  }

  #move(length: number): void {
    this.#at += length;
    this.length += length;
  }
}

/** Returns the local date and time in the format of zip archives. */
function timeOf(date: Date): [time: number, date: number] {
  const time = (date.getHours() << 11) | (date.getMinutes() << 5) | (date.getSeconds() >> 1);
  return [time, ((date.getFullYear() - 1980) << 9) | ((date.getMonth() + 1) << 5) | date.getDate()];
}

export class StoredArchive {
  readonly #files = new Bytes();
  readonly #contents = new Bytes();
  readonly #time = timeOf(new Date());
  #entries = 0;

  /** Adds a file, or a directory if the path ends with "/". */
  add(path: string, text: string, { mode }: EntryAttributes = {}): void {
    const start = this.#files.length;
    // Creating an array for each text would take longer than everything else.
    this.#files.reserve(FILE_HEAD + (path.length + text.length) * WIDEST);
    const name = this.#files.writeAhead(path, FILE_HEAD);
    const content = this.#files.writeAhead(text, FILE_HEAD + name.length);
    const facts = [checksum(content), content.length, content.length];
    this.#files.longs(0x04034b50);
    this.#files.shorts(VERSION, FLAGS, 0, ...this.#time);
    this.#files.longs(...facts);
    this.#files.shorts(name.length, 0);
    this.#files.skip(name.length + content.length);

    const system = mode === undefined ? 0 : UNIX;
    const attributes = ((mode ?? 0) << 16) | (path.endsWith("/") ? DOS_DIRECTORY : 0);
    this.#contents.reserve(CONTENTS_HEAD + name.length);
    this.#contents.longs(0x02014b50);
    this.#contents.shorts((system << 8) | VERSION, VERSION, FLAGS, 0, ...this.#time);
    this.#contents.longs(...facts);
    this.#contents.shorts(name.length, 0, 0, 0, 0);
    this.#contents.longs(attributes, start);
    this.#contents.bytes(name);
    this.#entries++;
  }

  /** Returns the complete archive. Nothing can be added after that. */
  end(): Blob {
    const end = this.#contents;
    const start = this.#files.length;
    const { length } = end;
    end.reserve(100);
    if (this.#entries >= MAX_ENTRIES) {
      end.longs(0x06064b50, 44, 0);
      end.shorts(VERSION_OF_LARGE, VERSION_OF_LARGE);
      end.longs(0, 0, this.#entries, 0, this.#entries, 0, length, 0, start, 0);
      end.longs(0x07064b50, 0, start + length, 0, 1);
    }
    const entries = Math.min(this.#entries, MAX_ENTRIES);
    end.longs(0x06054b50);
    end.shorts(0, 0, entries, entries);
    end.longs(length, start);
    end.shorts(0);
    return new Blob([...this.#files.toParts(), ...end.toParts()], { type: "application/zip" });
  }
}
