/**
 * Proves that notes keep the words of all who write there. In hundreds of random runs, three windows write and delete words of one text,
 * two of them on the same device. Requests and answers get lost, come late or twice, and windows are killed and opened again. In the end
 * all show the same text: each word that reached the server or the device once, and none that somebody has deleted.
 */
import { expect, it } from "vitest";
import { SharedText, type Writing } from "./shared-text.ts";

const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean);

/** What several windows have in common: the server, two devices, and what has happened to each word. */
class World {
  readonly log = [""];
  readonly devices: Map<string, Writing>[] = [new Map(), new Map()];
  readonly typed = new Set<string>();
  readonly deleted = new Set<string>();
  /** Their window was killed before the change was anywhere else: nobody can say what becomes of them. */
  readonly unsure = new Set<string>();
  /** The log of a public collection says the words of now, and nothing lies on the device. */
  readonly isPublic: boolean;
  readonly #answers = new Map<string, number>();
  #state: number;

  constructor(seed: number) {
    this.#state = seed;
    this.isPublic = seed % 4 === 0;
  }

  random(limit: number): number {
    this.#state = (this.#state * 48_271) % 2_147_483_647;
    return Math.floor((this.#state / 2_147_483_647) * limit);
  }

  /** Answers the number of the save's event, or 0 where others have written since. */
  save({ id, known, text }: Request): number {
    if (!this.#answers.has(id)) this.#answers.set(id, known === this.log.length - 1 ? this.log.push(text) - 1 : 0);
    return this.#answers.get(id)!;
  }
}

interface Request {
  id: string;
  text: string;
  known: number;
}

class Window {
  readonly #world: World;
  readonly #device: Map<string, Writing>;
  /** Where its words lie on the device. */
  place: string = crypto.randomUUID();
  /** The account, as the window has loaded or heard it. */
  #cursor: number;
  #saved: string;
  #text: SharedText | undefined;
  /** Changes that are only here. */
  #fresh: string[] = [];
  readonly #requests: Request[] = [];
  readonly #answers: { id: string; seq: number }[] = [];

  constructor(world: World, device: number) {
    this.#world = world;
    this.#device = world.devices[device]!;
    this.#cursor = world.log.length - 1;
    this.#saved = world.log.at(-1)!;
  }

  get text(): string {
    return this.#text?.text ?? this.#saved;
  }

  /** Types a word somewhere, or deletes one. */
  write(word: string): void {
    const words = wordsOf(this.text);
    const at = this.#world.random(words.length + 1);
    const [old] = this.#world.random(4) ? [] : words.splice(at, 1);
    if (!old) words.splice(at, 0, word);
    this.#world[old ? "deleted" : "typed"].add(old ?? word);
    this.#fresh.push(old ?? word);
    this.#text ??= new SharedText({ base: this.#saved, known: this.#cursor, text: this.#saved });
    this.#text.text = words.join(" ");
  }

  save(): void {
    if (!this.#text || this.#text.isSaved) return;
    const sent = this.#text.send();
    if (this.#device.has(this.place)) this.keep();
    this.#requests.push({ ...sent, known: this.#text.known });
  }

  keep(): void {
    if (!this.#text || this.#text.isSaved || this.#world.isPublic) return;
    const { base, known, sent, text } = this.#text;
    this.#device.set(this.place, { base, known, text, ...(sent && { sent }) });
    this.#fresh = [];
  }

  /** Goes on with what a window has left that is gone. */
  takeUp(open: readonly Window[]): void {
    const left = [...this.#device].find(([place]) => !open.some((window) => window.place === place));
    if (this.#text || !left) return;
    this.place = left[0];
    this.#text = new SharedText(left[1]);
    this.#text.hear([{ seq: this.#cursor, text: this.#saved }]);
  }

  /** A request reaches the server, perhaps not for the last time, and perhaps without an answer. */
  arrive(isSafe = false): void {
    const request = this.#requests.shift();
    const happens = (chance: number) => isSafe || this.#world.random(chance) > 0;
    if (!request || !happens(4)) return;
    const seq = this.#world.save(request);
    if (!happens(6)) this.#requests.push(request);
    if (happens(3)) this.#answers.push({ id: request.id, seq });
  }

  hear(): void {
    const { isPublic, log } = this.#world;
    const now = log.at(-1)!;
    const events = log.map((text, seq) => ({ seq, text: isPublic ? now : text }));
    this.#text?.hear(events.slice(this.#cursor + 1));
    this.#cursor = log.length - 1;
    this.#saved = now;
    this.#settle();
  }

  hearAnswer(): void {
    const answer = this.#answers.shift();
    if (!answer) return;
    this.hear();
    if (answer.id !== this.#text?.sent?.id) return;
    if (answer.seq) this.#text.taken(answer.seq);
    else this.#text.refused();
    this.#settle();
  }

  #settle(): void {
    this.#text?.catchUp();
    if (!this.#text?.isSaved) return;
    this.#device.delete(this.place);
    this.#text = undefined;
    this.#fresh = [];
  }

  /** What is on its way may still arrive. */
  kill(): void {
    for (const word of this.#fresh) this.#world.unsure.add(word);
    while (this.#requests.length) this.arrive();
  }
}

function play(seed: number) {
  const world = new World(seed);
  const devices = [0, 0, 1];
  const windows = devices.map((device) => new Window(world, device));
  for (let step = 0; step < 150; step++) {
    const at = world.random(3);
    const window = windows[at]!;
    const act = world.random(31);
    if (act < 3) window.write(`w${step}`);
    else if (act < 9) window.save();
    else if (act < 12) window.keep();
    else if (act < 18) window.arrive();
    else if (act < 24) window.hearAnswer();
    else if (act < 27) window.hear();
    else if (act < 30) window.takeUp(windows);
    else {
      window.kill();
      windows[at] = new Window(world, devices[at]!);
    }
  }
  // In the end, nothing gets lost any more.
  for (let round = 0; round < 30; round++) {
    for (const window of windows) {
      window.takeUp(windows);
      window.save();
      for (let turn = 0; turn < 20; turn++) window.arrive(true);
      for (let turn = 0; turn < 20; turn++) window.hearAnswer();
      window.hear();
    }
  }
  return { world, texts: windows.map(({ text }) => text) };
}

it("loses no word, doubles none, and brings none back", () => {
  for (let seed = 1; seed <= 500; seed++) {
    const { texts, world } = play(seed);
    const { deleted, log, typed, unsure } = world;
    const there = wordsOf(log.at(-1)!);
    const wrong = {
      different: texts.filter((text) => text !== log.at(-1)),
      lost: [...typed].filter((word) => !deleted.has(word) && !unsure.has(word) && !there.includes(word)),
      doubled: there.filter((word, at) => there.indexOf(word) !== at),
      back: there.filter((word) => deleted.has(word) && !unsure.has(word)),
    };
    expect(wrong, `run ${seed}`).toEqual({ different: [], lost: [], doubled: [], back: [] });
  }
});
