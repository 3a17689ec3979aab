/**
 * Converts a text to the dark and light modules of a QR code: the smallest version that holds its UTF-8 bytes. Error
 * correction level M tolerates damage to about 15 % of the code.
 */

/** `matrix[row][column]` is true for a dark module. */
export type QrMatrix = readonly (readonly boolean[])[];

const LARGEST_VERSION = 40;

/** For level M, by version: the number of data blocks, and the number of correction bytes for each */
const BLOCKS = [
  1, 1, 1, 2, 2, 4, 4, 4, 5, 5, 5, 8, 9, 9, 10, 10, 11, 13, 14, 16, 17, 17, 18, 20, 21, 23, 25, 26, 28, 29, 31, 33, 35,
  37, 38, 40, 43, 45, 47, 49,
];
const CORRECTION_BYTES = [10, 16, 26, 18, 24, 16, 18, 22, 22, 26, 30, 22, 22, 24, 24, 28, 28];
const LATER_CORRECTION_BYTES = { until: 21, fewer: 26, more: 28 };

/** Whether a mask inverts the module at this row and column */
const MASKS: readonly ((row: number, column: number) => boolean)[] = [
  (row, column) => (row + column) % 2 === 0,
  (row) => row % 2 === 0,
  (_row, column) => column % 3 === 0,
  (row, column) => (row + column) % 3 === 0,
  (row, column) => (Math.floor(row / 2) + Math.floor(column / 3)) % 2 === 0,
  (row, column) => ((row * column) % 2) + ((row * column) % 3) === 0,
  (row, column) => (((row * column) % 2) + ((row * column) % 3)) % 2 === 0,
  (row, column) => (((row + column) % 2) + ((row * column) % 3)) % 2 === 0,
];

/** The modules of a text's code. Throws if the text is too long. */
export function qrMatrix(text: string): QrMatrix {
  const bytes = new TextEncoder().encode(text);
  const version = smallestVersion(bytes.length);
  const frame = drawFrame(version);
  const data = withCorrection(dataBytes(bytes, version), version);
  placeData(frame, data);
  let best: { matrix: boolean[][]; penalty: number } | undefined;
  for (const mask of MASKS.keys()) {
    const matrix = masked(frame, mask);
    const penalty = penaltyOf(matrix);
    if (!best || penalty < best.penalty) best = { matrix, penalty };
  }
  return best!.matrix;
}

function correctionBytes(version: number): number {
  const { fewer, more, until } = LATER_CORRECTION_BYTES;
  return CORRECTION_BYTES[version - 1] ?? (version <= until ? fewer : more);
}

/** How many bytes a version holds, including those for error correction */
function capacity(version: number): number {
  const marks = alignmentPlaces(version).length;
  let modules = (16 * version + 128) * version + 64;
  if (marks) modules -= (25 * marks - 10) * marks - 55;
  if (version >= 7) modules -= 36;
  return Math.floor(modules / 8);
}

function dataCapacity(version: number): number {
  return capacity(version) - BLOCKS[version - 1]! * correctionBytes(version);
}

/** The size of the header: half a byte for the kind of data, and one or two for its length */
function headLength(version: number): number {
  return version < 10 ? 1.5 : 2.5;
}

function smallestVersion(length: number): number {
  for (let version = 1; version <= LARGEST_VERSION; version++) {
    if (length + headLength(version) <= dataCapacity(version)) return version;
  }
  throw new RangeError("The text is too long for a QR code.");
}

/** The header and the text, padded to the capacity of the version */
function dataBytes(bytes: Uint8Array, version: number): Uint8Array {
  const countBits = version < 10 ? 8 : 16;
  const half = (value: number, digits: number) => value.toString(2).padStart(digits, "0");
  const bits = `0100${half(bytes.length, countBits)}${Array.from(bytes, (byte) => half(byte, 8)).join("")}0000`;
  const data = new Uint8Array(dataCapacity(version));
  for (let index = 0; index < data.length; index++) {
    const written = bits.slice(index * 8, index * 8 + 8);
    const fill = (index - bits.length / 8) % 2 === 0 ? 0xec : 0x11;
    data[index] = written ? Number.parseInt(written, 2) : fill;
  }
  return data;
}

/** Multiplies in the finite field of 256 elements that the error correction uses. */
function multiply(one: number, other: number): number {
  let product = 0;
  for (let bit = 7; bit >= 0; bit--) {
    product = (product << 1) ^ ((product >>> 7) * 0x11d);
    if ((other >>> bit) & 1) product ^= one;
  }
  return product;
}

function divisor(degree: number): Uint8Array {
  const factors = new Uint8Array(degree);
  factors[degree - 1] = 1;
  let root = 1;
  for (let step = 0; step < degree; step++) {
    for (let index = 0; index < degree; index++) {
      factors[index] = multiply(factors[index]!, root) ^ (factors[index + 1] ?? 0);
    }
    root = multiply(root, 2);
  }
  return factors;
}

function correctionOf(block: Uint8Array, factors: Uint8Array): Uint8Array {
  const rest = new Uint8Array(factors.length);
  for (const byte of block) {
    const factor = byte ^ rest[0]!;
    rest.copyWithin(0, 1);
    rest[rest.length - 1] = 0;
    for (const [index, value] of factors.entries()) rest[index]! ^= multiply(value, factor);
  }
  return rest;
}

/** Splits the data into blocks, adds the correction bytes of each, and interleaves the bytes of all blocks. */
function withCorrection(data: Uint8Array, version: number): number[] {
  const count = BLOCKS[version - 1]!;
  const factors = divisor(correctionBytes(version));
  const shortLength = Math.floor(data.length / count);
  const shortCount = count - (data.length % count);
  const blocks: Uint8Array[] = [];
  for (let start = 0; blocks.length < count; ) {
    const end = start + shortLength + (blocks.length < shortCount ? 0 : 1);
    blocks.push(data.subarray(start, end));
    start = end;
  }
  const inTurns = (parts: readonly Uint8Array[], length: number) =>
    Array.from({ length }, (_, index) => parts.flatMap((part) => part[index] ?? [])).flat();
  const corrections = blocks.map((block) => correctionOf(block, factors));
  return [...inTurns(blocks, shortLength + 1), ...inTurns(corrections, factors.length)];
}

/** Undefined modules haven't been drawn yet. Those of the data are numbers until the mask is applied. */
type Frame = (boolean | 0 | 1 | undefined)[][];

/** The positions of the alignment patterns, for both rows and columns */
function alignmentPlaces(version: number): number[] {
  if (version === 1) return [];
  const count = Math.floor(version / 7) + 2;
  const step = Math.floor((version * 8 + count * 3 + 5) / (count * 4 - 4)) * 2;
  const last = version * 4 + 10;
  return [6, ...Array.from({ length: count - 1 }, (_, index) => last - step * (count - 2 - index))];
}

/** Draws the patterns by which scanners find the code. The modules that name the mask stay light until it is chosen. */
function drawFrame(version: number): Frame {
  const size = version * 4 + 17;
  const frame: Frame = Array.from({ length: size }, () => new Array(size).fill(undefined));
  const set = (row: number, column: number, isDark: boolean) => {
    if (row >= 0 && column >= 0 && row < size && column < size) frame[row]![column] = isDark;
  };
  const drawSquare = (row: number, column: number, reach: number, isDarkAt: (distance: number) => boolean) => {
    for (let down = -reach; down <= reach; down++) {
      for (let right = -reach; right <= reach; right++) {
        set(row + down, column + right, isDarkAt(Math.max(Math.abs(down), Math.abs(right))));
      }
    }
  };

  for (let index = 0; index < size; index++) {
    set(6, index, index % 2 === 0);
    set(index, 6, index % 2 === 0);
  }
  const places = alignmentPlaces(version);
  const end = size - 7;
  for (const row of places) {
    for (const column of places) {
      const isCorner = [`6,6`, `6,${end}`, `${end},6`].includes(`${row},${column}`);
      if (!isCorner) drawSquare(row, column, 2, (distance) => distance !== 1);
    }
  }
  for (const [row, column] of [
    [3, 3],
    [3, size - 4],
    [size - 4, 3],
  ] as const) {
    drawSquare(row, column, 4, (distance) => distance !== 2 && distance !== 4);
  }
  for (const [row, column] of maskPlaces(size).flat()) set(row, column, false);
  set(size - 8, 8, true);

  if (version >= 7) {
    const bits = withRemainder(version, 12, 0x1f25);
    for (let bit = 0; bit < 18; bit++) {
      const [near, far] = [Math.floor(bit / 3), size - 11 + (bit % 3)];
      set(near, far, isSet(bits, bit));
      set(far, near, isSet(bits, bit));
    }
  }
  return frame;
}

function isSet(bits: number, bit: number): boolean {
  return ((bits >>> bit) & 1) === 1;
}

/** A value followed by its error correction bits */
function withRemainder(value: number, digits: number, polynomial: number): number {
  let rest = value;
  for (let step = 0; step < digits; step++) rest = (rest << 1) ^ ((rest >>> (digits - 1)) * polynomial);
  return (value << digits) | rest;
}

/** Both positions of each bit that names the mask, lowest bit first */
function maskPlaces(size: number): [number, number][][] {
  return Array.from({ length: 15 }, (_, bit) => {
    // Skip the timing pattern.
    const first: [number, number] = bit < 6 ? [bit, 8] : bit < 8 ? [bit + 1, 8] : bit === 8 ? [8, 7] : [8, 14 - bit];
    const second: [number, number] = bit < 8 ? [8, size - 1 - bit] : [size - 15 + bit, 8];
    return [first, second];
  });
}

/** Fills the free modules in columns of two, alternately up and down, from right to left. */
function placeData(frame: Frame, data: readonly number[]): void {
  const size = frame.length;
  let position = 0;
  let isUpwards = true;
  for (let right = size - 1; right > 0; right -= 2) {
    if (right === 6) right--;
    for (let step = 0; step < size; step++) {
      const row = frame[isUpwards ? size - 1 - step : step]!;
      for (const column of [right, right - 1]) {
        if (row[column] !== undefined) continue;
        const byte = data[position >>> 3] ?? 0;
        row[column] = isSet(byte, 7 - (position & 7)) ? 1 : 0;
        position++;
      }
    }
    isUpwards = !isUpwards;
  }
}

function masked(frame: Frame, mask: number): boolean[][] {
  const isInverted = MASKS[mask]!;
  const matrix = frame.map((modules, row) =>
    modules.map((module, column) =>
      typeof module === "number" ? (module === 1) !== isInverted(row, column) : !!module,
    ),
  );
  // The number of level M is 0.
  const bits = withRemainder(mask, 10, 0x537) ^ 0x5412;
  for (const [bit, places] of maskPlaces(frame.length).entries()) {
    for (const [row, column] of places) matrix[row]![column] = isSet(bits, bit);
  }
  return matrix;
}

/**
 * How difficult a code is to read. Penalties: long runs, blocks, patterns that look like a corner, and too much of one
 * color.
 */
function penaltyOf(matrix: QrMatrix): number {
  const size = matrix.length;
  const line = (modules: readonly boolean[]) => modules.map(Number).join("");
  const rows = matrix.map(line);
  const columns = rows.map((_, column) => line(matrix.map((modules) => modules[column]!)));
  let penalty = 0;
  for (const modules of [...rows, ...columns]) {
    for (const [run] of modules.matchAll(/0{5,}|1{5,}/g)) penalty += run.length - 2;
    penalty += 40 * [...modules.matchAll(/(?=10111010000|00001011101)/g)].length;
  }
  for (let row = 1; row < size; row++) {
    for (let column = 1; column < size; column++) {
      const block = rows[row - 1]!.slice(column - 1, column + 1) + rows[row]!.slice(column - 1, column + 1);
      if (block === "0000" || block === "1111") penalty += 3;
    }
  }
  const dark = rows.join("").replaceAll("0", "").length / size ** 2;
  return penalty + 10 * Math.floor(Math.abs(dark - 0.5) * 20);
}
