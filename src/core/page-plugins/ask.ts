/** Asks a question with buttons, for example whether code may run or unsaved text may be lost. */
import { q } from "../q/index.ts";
import type { PromptButton, PromptHandle } from "./prompt.ts";

export interface Choice<Value> {
  label: string;
  value: Value;
  /** Highlights the button. The first button is focused, unless another one has `focus`. */
  primary?: boolean;
  focus?: boolean;
}

/**
 * Asks a question. Resolves with the chosen value, or undefined if the user closes the question or leaves the screen,
 * or if the signal ends it.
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
    // All other ways of closing the dialog call this too.
    const { close } = dialog;
    dialog.close = () => {
      close.call(dialog);
      resolve(undefined);
    };
    signal?.addEventListener("abort", () => dialog.close(), { once: true });
  });
}
