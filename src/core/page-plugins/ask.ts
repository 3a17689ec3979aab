/** A question with buttons over the page, for whoever goes on with the user's word: whether code may run, or words may go. */
import { q } from "../q/index.ts";
import type { PromptButton, PromptHandle } from "./prompt.ts";

export interface Choice<Value> {
  label: string;
  value: Value;
  /** The button that stands out. The focus begins on the first one, unless another has `focus`. */
  primary?: boolean;
  focus?: boolean;
}

/**
 * Asks, and resolves with the chosen value; with nothing when the user closes the question or leaves the screen, or when the signal
 * says that nobody needs an answer any more.
 */
export function ask<Value>(
  title: string,
  message: string,
  choices: readonly Choice<Value>[],
  signal?: AbortSignal,
): Promise<Value | undefined> {
  return new Promise((resolve) => {
    const buttons = choices.map(({ focus, label, primary, value }): PromptButton => {
      const choose = (dialog: PromptHandle) => {
        resolve(value);
        dialog.close();
      };
      return [label, choose, primary ? "submit" : "dark", ...(focus ? (["focus"] as const) : [])];
    });
    const dialog = q("body").prompt(message, { title, buttons });
    // Every other way to end it comes by here too.
    const { close } = dialog;
    dialog.close = () => {
      close.call(dialog);
      resolve(undefined);
    };
    signal?.addEventListener("abort", () => dialog.close(), { once: true });
  });
}
