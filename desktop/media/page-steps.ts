/** Steps that the main process and a page take in turn while a window changes its shape: the page says when it is ready. */
import type { WebContents } from "electron";

const waiting = new WeakMap<WebContents, Map<string, (answer: unknown) => void>>();
let lastId = 0;

/** A number that no step before had. */
export function nextStepId(): number {
  return ++lastId;
}

/** Resolves with the page's answer to this step, or with nothing when none comes within `limit` milliseconds. */
export function pageAnswer(page: WebContents, step: string, limit: number): Promise<unknown> {
  return new Promise((resolve) => {
    const steps = waiting.get(page) ?? new Map<string, (answer: unknown) => void>();
    waiting.set(page, steps);
    const end = (answer?: unknown) => {
      clearTimeout(timer);
      steps.delete(step);
      resolve(answer);
    };
    const timer = setTimeout(end, limit);
    steps.set(step, end);
  });
}

/** The page has taken a step. One that nobody waits for changes nothing. */
export function takePageAnswer(page: WebContents, step: string, answer: unknown = true): void {
  waiting.get(page)?.get(step)?.(answer);
}
