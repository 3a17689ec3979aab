/** For tests of pages: opens and closes accounts like the manager screen, and replaces the server behind `fetch`. */
import { vi } from "vitest";
import { accountEndpoint } from "../../core/addresses/endpoint.ts";
import { AppState } from "../state/app-state.ts";
import { installTestServices, services } from "./request-fixture.ts";
import { bumpRequestGeneration } from "./request-guard.ts";
import { installRequestRunner } from "./request-runner.ts";

export const [FIRST, SECOND] = ["a", "b"].map((letter) => letter.repeat(30)) as [string, string];

/** Requests that were sent: the letter of the account's hash, the fields and the options */
export const sent: { account: string; fields: Record<string, string>; init: RequestInit }[] = [];
/** The answers to the next requests. When it's empty, requests get the `usual` answer. */
export const answers: (() => Response | Promise<Response>)[] = [];
export const usual = { answer: () => Response.json({ success: "true" }) };

const hooks = [
  () => {
    AppState.bookmarks.unloading = true;
  },
];

/** Opens an account on the manager screen. */
export function openAccount(hash: string): void {
  Object.assign(AppState.bookmarks, {
    hash,
    sync: 7,
    proc: {},
    url: () => `${accountEndpoint}/${hash}`,
    setUnloading: (hook?: () => void) => (hook ? hooks.push(hook) : hooks.map((run) => run())),
  });
  services.absoluteUrlForPath = () => `${accountEndpoint}/${hash}`;
  bumpRequestGeneration();
  installRequestRunner();
}

export function leaveAccount(): void {
  AppState.bookmarks.setUnloading!();
}

/** Starts a test with the first account open. */
export function startAccountTest(): void {
  sent.length = answers.length = 0;
  installTestServices();
  openAccount(FIRST);
  vi.spyOn(globalThis, "fetch").mockImplementation(async (address, init = {}) => {
    init.signal?.throwIfAborted();
    const fields = Object.fromEntries([...((init.body ?? []) as FormData)].map(([name, value]) => [name, `${value}`]));
    sent.push({ account: String(address).split("/").at(-1)![0]!, fields, init });
    const aborted = new Promise<never>((_resolve, reject) => {
      init.signal?.addEventListener("abort", () => reject(init.signal!.reason));
    });
    return Promise.race([(answers.shift() ?? usual.answer)(), aborted]);
  });
}

/** Returns callbacks that log how a request ends. */
export function noted(log: string[], name: string) {
  return {
    post: { proc: "modify", name },
    success: (): unknown => log.push(`${name} saved`),
    failure: (_answer: unknown, status: number): unknown => log.push(`${name} failed ${status}`),
    onDiscard: (): unknown => log.push(`${name} dropped`),
  };
}

const realTimeout = setTimeout;

/** Advances the fake clock until the promise settles. */
export async function withoutWaiting<Value>(promise: Promise<Value>): Promise<Value> {
  let settled = false;
  const end = () => {
    settled = true;
  };
  promise.then(end, end);
  while (!settled) {
    // Bodies are read in real time.
    await new Promise((resolve) => realTimeout(resolve, 2));
    await vi.advanceTimersToNextTimerAsync();
  }
  return promise;
}
