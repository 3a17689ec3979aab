/**
 * The randomness that the user adds to a new key: the times and distances of pointer movements, and whether they are
 * sufficient. The key never depends on them alone, because random bytes are always included.
 */
import { randomBytes } from "../keys/end-to-end-crypto.ts";

type Bytes = Uint8Array<ArrayBuffer>;

/** The minimum time for which the knob must be moved, in milliseconds */
const REQUIRED_SLIDER_MS = 1000;
/** How often the knob must change its direction */
const REQUIRED_DIRECTION_CHANGES = 6;
const RANDOM_BYTES = 64;
const GROUP = 8;

/** The initial position of the slider */
export const SLIDER_START = 500;

/** Concatenates 16-bit integers and 64-bit floats. */
function pack(...values: [bits: 16 | 64, value: number | undefined][]): Bytes {
  const view = new DataView(new ArrayBuffer(values.reduce((sum, [bits]) => sum + bits / 8, 0)));
  let offset = 0;
  for (const [bits, value = 0] of values) {
    if (bits === 16) view.setUint16(offset, value);
    else view.setFloat64(offset, value);
    offset += bits / 8;
  }
  return new Uint8Array(view.buffer);
}

export class KeySamples {
  readonly #samples: Bytes[] = [];
  #startTime: number | undefined;
  #lastTime = 0;
  #lastValue = SLIDER_START;
  #lastDirection = 0;
  #directionChanges = 0;

  /** Adds the position and the movement of the pointer. */
  addPointer(event: Pick<PointerEvent, "clientX" | "clientY" | "movementX" | "movementY">, time: number): void {
    const { clientX, clientY, movementX, movementY } = event;
    this.#samples.push(pack([16, clientX], [16, clientY], [64, time], [16, movementX], [16, movementY]));
  }

  /** Records a movement of the slider. Returns the progress in percent. */
  addSlider(value: number, time: number): number {
    const direction = Math.sign(value - this.#lastValue);
    if (direction) {
      if (this.#lastDirection && direction !== this.#lastDirection) this.#directionChanges++;
      this.#lastDirection = direction;
    }
    this.#startTime ??= time;
    this.#samples.push(pack([16, value], [64, time], [64, time - this.#lastTime], [16, this.#directionChanges]));
    this.#lastValue = value;
    this.#lastTime = time;
    const moved = Math.min((time - this.#startTime) / REQUIRED_SLIDER_MS, 1);
    const turned = Math.min(this.#directionChanges / REQUIRED_DIRECTION_CHANGES, 1);
    return Math.floor(50 * moved + 50 * turned);
  }

  /** Creates the key from all samples, random bytes and the time, as 64 hexadecimal digits. */
  async makeKey(): Promise<string> {
    const parts = [...this.#samples, randomBytes(RANDOM_BYTES), pack([64, performance.now()])];
    const input = new Uint8Array(await new Blob(parts).arrayBuffer());
    const key = new Uint8Array(await crypto.subtle.digest("SHA-256", input)).toHex();
    input.fill(0);
    this.forget();
    return key;
  }

  forget(): void {
    for (const sample of this.#samples.splice(0)) sample.fill(0);
  }
}

/** A key as it is displayed and typed. The dashes are part of it. */
export function formatKey(key: string): string {
  return key.match(new RegExp(`.{1,${GROUP}}`, "g"))?.join("-") ?? "";
}
