/**
 * Simulates hundreds of random runs in which three windows, two of them on the same device, add and delete words in one
 * text. Requests and answers get lost, late or repeated, windows are killed and reopened, and devices crash. In the end,
 * all windows must show the same text: every word that reached the server or the device exactly once, and no deleted
 * word.
 */
import { expect, it } from "vitest";
import { SharedText, type TextState } from "./shared-text.ts";

const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean);

type Device = Map<string, TextState>;

/** What the windows share: the server and two devices. Also records what has happened to each word. */
class World {
  /** The server's text after each event */
  readonly log = [""];
  readonly devices: Device[] = [new Map(), new Map()];
  /** What the devices have written to their disks. After a crash, the rest is missing. */
  readonly disks: Device[] = [new Map(), new Map()];
  /** Changed words that the devices have stored since then */
  readonly stored: string[][] = [[], []];
  /** Requests of killed windows, which may still arrive */
  readonly late: Request[] = [];
  readonly typed = new Set<string>();
  readonly deleted = new Set<string>();
  /** Words whose window was killed before the change was stored anywhere. They may or may not be in the result. */
  readonly unsure = new Set<string>();
  /** In a public collection, all events contain the current text, and nothing is stored on the device. */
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

  writeToDisk(device: number): void {
    this.disks[device] = new Map(this.devices[device]);
    this.stored[device] = [];
  }

  /** The device starts again with what is on its disk. */
  crash(device: number): void {
    const versions = this.log.map(wordsOf);
    for (const word of this.stored[device]!) {
      // The change is safe if the server has it.
      const isSaved = versions.at(-1)!.includes(word) !== this.deleted.has(word);
      if (!isSaved || !versions.some((words) => words.includes(word))) this.unsure.add(word);
    }
    this.devices[device] = new Map(this.disks[device]);
  }

  /** Returns the number of the save's event, or 0 if the text has been edited since the event that the window knows. */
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
  readonly device: number;
  /** The key of its entry on the device */
  storageKey: string = crypto.randomUUID();
  /** The number of the last event that the window has received, and the text after it */
  #cursor: number;
  #saved: string;
  #text: SharedText | undefined;
  /** Words changed since the text was last stored on the device */
  #fresh: string[] = [];
  readonly #requests: Request[] = [];
  readonly #answers: { id: string; seq: number }[] = [];

  constructor(world: World, device: number) {
    this.#world = world;
    this.device = device;
    this.#cursor = world.log.length - 1;
    this.#saved = world.log.at(-1)!;
  }

  get text(): string {
    return this.#text?.text ?? this.#saved;
  }

  get #device(): Device {
    return this.#world.devices[this.device]!;
  }

  /** Adds a word in a random place, or deletes one. */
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
    if (this.#device.has(this.storageKey)) this.store();
    this.#requests.push({ ...sent, known: this.#text.known });
  }

  store(): void {
    if (!this.#text || this.#text.isSaved || this.#world.isPublic) return;
    const { base, known, nextId, saves, text } = this.#text;
    this.#device.set(this.storageKey, { base, known, nextId, saves: [...saves], text });
    this.#world.stored[this.device]!.push(...this.#fresh);
    this.#fresh = [];
  }

  /** Restores the text of a window that is gone. */
  restore(open: readonly Window[]): void {
    const left = [...this.#device].find(([key]) => !open.some((window) => window.storageKey === key));
    if (this.#text || !left) return;
    this.storageKey = left[0];
    this.#text = new SharedText(left[1]);
    this.#text.receive([{ seq: this.#cursor, text: this.#saved }]);
  }

  /** Delivers a request to the server. Unless `isSafe`, it may get lost, arrive again later, or get no answer. */
  deliver(isSafe = false): void {
    const { late } = this.#world;
    if (late.length && this.#world.random(2)) this.#world.save(late.shift()!);
    const request = this.#requests.shift();
    const happens = (chance: number) => isSafe || this.#world.random(chance) > 0;
    if (!request || !happens(4)) return;
    const seq = this.#world.save(request);
    if (!happens(6)) this.#requests.push(request);
    if (happens(3)) this.#answers.push({ id: request.id, seq });
  }

  receiveEvents(): void {
    const { isPublic, log } = this.#world;
    const now = log.at(-1)!;
    const events = log.map((text, seq) => ({ seq, text: isPublic ? now : text }));
    this.#text?.receive(events.slice(this.#cursor + 1));
    this.#cursor = log.length - 1;
    this.#saved = now;
    this.#settle();
  }

  receiveAnswer(): void {
    const answer = this.#answers.shift();
    if (!answer) return;
    this.receiveEvents();
    if (answer.id !== this.#text?.saves[0]?.id) return;
    if (answer.seq) this.#text.acknowledge(answer.seq);
    else this.#text.reject();
    this.#settle();
  }

  #settle(): void {
    this.#text?.merge();
    if (!this.#text?.isSaved) return;
    this.#device.delete(this.storageKey);
    this.#world.stored[this.device]!.push(...this.#fresh);
    this.#text = undefined;
    this.#fresh = [];
  }

  kill(): void {
    for (const word of this.#fresh) this.#world.unsure.add(word);
    this.#world.late.push(...this.#requests);
  }
}

function play(seed: number) {
  const world = new World(seed);
  const devices = [0, 0, 1];
  const windows = devices.map((device) => new Window(world, device));
  for (let step = 0; step < 150; step++) {
    const at = world.random(3);
    const window = windows[at]!;
    const act = world.random(34);
    if (act < 3) window.write(`w${step}`);
    else if (act < 9) window.save();
    else if (act < 12) window.store();
    else if (act < 18) window.deliver();
    else if (act < 24) window.receiveAnswer();
    else if (act < 27) window.receiveEvents();
    else if (act < 30) window.restore(windows);
    else if (act < 32) world.writeToDisk(window.device);
    else {
      // A window is closed, or the whole device crashes.
      const ended = act < 33 ? [window] : windows.filter(({ device }) => device === window.device);
      for (const each of ended) each.kill();
      if (act === 33) world.crash(window.device);
      for (const each of ended) windows[windows.indexOf(each)] = new Window(world, each.device);
    }
  }
  // From now on, nothing gets lost, so that all windows can finish.
  for (let round = 0; round < 30; round++) {
    for (const window of windows) {
      window.restore(windows);
      window.save();
      for (let turn = 0; turn < 20; turn++) window.deliver(true);
      for (let turn = 0; turn < 20; turn++) window.receiveAnswer();
      window.receiveEvents();
    }
  }
  return { world, texts: windows.map(({ text }) => text) };
}

it("loses no word, duplicates none, and restores no deleted one", () => {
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
