/**
 * A question with buttons over the page, for the rules of the bookmark model that need the user's word: whether code may
 * run, and why encryption has to wait.
 */
export interface Choice<Value> {
  label: string;
  value: Value;
  /** The button that stands out. The focus begins on the first one. */
  primary?: boolean;
}

/** Asks, and resolves with the chosen value; with nothing when the user closes the question or leaves the screen. */
export function ask<Value>(
  title: string,
  message: string,
  choices: readonly Choice<Value>[],
): Promise<Value | undefined> {
  const dialog = document.createElement("dialog");
  dialog.className = "promptWindowBackDrop";
  dialog.ariaLabel = title;
  // The platform draws a frame around its dialogs; here the whole window is the dialog, with a frame of ours in it.
  Object.assign(dialog.style, { width: "100%", height: "100%", maxWidth: "none", maxHeight: "none", border: "none" });
  const frame = document.createElement("div");
  frame.className = "promptWindowInner floating";
  frame.style.width = "min(500px, 100vw - 32px)";
  const heading = document.createElement("h2");
  heading.textContent = title;
  const text = document.createElement("p");
  text.textContent = message;
  const buttons = document.createElement("div");
  buttons.className = "promptButtons";
  frame.append(heading, text, buttons);
  dialog.append(frame);

  return new Promise((resolve) => {
    const end = (value?: Value) => {
      dialog.remove();
      document.body.removeEventListener("unload", leave);
      resolve(value);
    };
    const leave = () => end();
    for (const { label, primary = false, value } of choices) {
      const button = document.createElement("button");
      button.type = "button";
      button.className = "button";
      button.classList.toggle("primary", primary);
      button.textContent = label;
      button.addEventListener("click", () => end(value));
      buttons.append(button);
    }
    dialog.addEventListener("close", leave);
    document.body.addEventListener("unload", leave);
    document.body.append(dialog);
    dialog.showModal();
  });
}
