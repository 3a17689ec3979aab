/** Makes the buttons of the player's bar. */
import { q } from "../../../core/q/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import { CONTROL_ICONS, type ControlIcon, setControlIcon } from "./control-icons.ts";

/** In the order in which they are made. The tag and the play order show what is chosen in place of an icon of their own. */
export type ControlName =
  | Exclude<ControlIcon, "loading" | "pin" | "pause" | "hideWidget" | "exitFullscreen">
  | "tag"
  | "continuous"
  | "stageVisualizerFull";

export type AddControlButton = (
  name: ControlName,
  label: string,
  handler: (event: MouseEvent) => unknown,
) => HTMLButtonElement;

/** Names a button for people who see it and for those who don't. */
export function setControlLabel(button: HTMLElement, label: string, tooltip = label): void {
  if (button.ariaLabel !== label) button.ariaLabel = label;
  if (button.dataset["title"] !== tooltip) button.dataset["title"] = tooltip;
}

/** Shows whether a button is switched on. */
export function setPressed(button: HTMLElement, on: boolean): void {
  button.ariaPressed = String(on);
  button.classList.toggle("selected", on);
}

/** Makes buttons for a bar, and keeps them by their names. What their handlers fail with goes to `report`. */
export function controlButtons(
  bar: HTMLElement,
  report: (error: unknown) => void,
): { add: AddControlButton; buttons: Map<ControlName, HTMLButtonElement> } {
  const buttons = new Map<ControlName, HTMLButtonElement>();
  const add: AddControlButton = (name, label, handler) => {
    const button = makeElement("button", "media-control button captureFocus basic-tooltip");
    button.type = "button";
    button.dataset["control"] = name;
    setControlLabel(button, label);
    if (Object.hasOwn(CONTROL_ICONS, name)) setControlIcon(button, name as ControlIcon);
    button.addEventListener("click", async (event) => {
      try {
        await handler(event);
      } catch (error) {
        report(error);
      }
    });
    buttons.set(name, button);
    bar.append(button);
    q(button).captureFocus();
    return button;
  };
  return { add, buttons };
}
