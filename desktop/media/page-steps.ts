/**
 * Steps that the main process and a page take alternately while a window changes its shape. The page reports when it is
 * ready.
 */
import type { WebContents } from "electron";

const waiting = new WeakMap<WebContents, Map<string, (answer: unknown) => void>>();
let lastId = 0;

/** Returns a new number for a step. */
export function nextStepId(): number {
  return ++lastId;
}

/** Resolves with the page's answer to a step, or with undefined if there is none within `limit` milliseconds. */
export function waitForPageAnswer(page: WebContents, step: string, limit: number): Promise<unknown> {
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

/** Call this when a page has answered a step. Unexpected answers are ignored. */
export function handlePageAnswer(page: WebContents, step: string, answer: unknown = true): void {
  waiting.get(page)?.get(step)?.(answer);
}
