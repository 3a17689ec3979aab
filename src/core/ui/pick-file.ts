/** Opens the system's file chooser. All code that lets users select files uses this module. */

export interface PickFileOptions {
  /** Accepted types, in the format of the attribute `accept`: ".html, text/csv" */
  accept?: string | undefined;
  multiple?: boolean | undefined;
}

/** Called when a chooser has opened or closed. */
export type ChooserOpened = (open: boolean) => void;

let chooserOpened: ChooserOpened = () => {};
/** Ends the current selection. */
let endChoice: (() => void) | undefined;

/**
 * Sets the function that is told about open file choosers. They take the focus from the window, which must not be
 * hidden because of that.
 */
export function installFileChooser(tell: ChooserOpened): void {
  chooserOpened = tell;
}

/**
 * Lets the user select files. Resolves with none if they close the chooser or another one opens. Call this while
 * handling a click or key press, because browsers only open the chooser then.
 */
export function pickFile({ accept = "", multiple = false }: PickFileOptions = {}): Promise<File[]> {
  endChoice?.();
  const input = document.createElement("input");
  Object.assign(input, { type: "file", accept, multiple, hidden: true });
  document.body.append(input);
  const opens = navigator.userActivation.isActive;
  return new Promise((resolve) => {
    const end = () => {
      if (endChoice !== end) return;
      endChoice = undefined;
      input.remove();
      if (opens) chooserOpened(false);
      resolve([...(input.files ?? [])]);
    };
    endChoice = end;
    input.addEventListener("change", end);
    input.addEventListener("cancel", end);
    if (opens) chooserOpened(true);
    input.click();
  });
}
