/** The one way to the system's file chooser. */

export interface PickFileOptions {
  /** Kinds of files, as the attribute of that name has them: ".html, text/csv". */
  accept?: string | undefined;
  multiple?: boolean | undefined;
}

/** Told when a chooser opens and when it has closed. */
export type ChooserOpened = (open: boolean) => void;

let chooserOpened: ChooserOpened = () => {};
/** Ends the choice that is open. */
let endChoice: (() => void) | undefined;

/** Names whoever has to know of an open chooser: it takes the focus from the window, which must not hide for that. */
export function installFileChooser(tell: ChooserOpened): void {
  chooserOpened = tell;
}

/**
 * Lets somebody pick files. Resolves with none when they close the chooser, or when another one opens. Call it while the
 * press that asks for it is handled: later on the browser opens nothing.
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
