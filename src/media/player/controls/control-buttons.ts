/** Creates the buttons of the player's bar. */
import { q } from "../../../core/q/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import { CONTROL_ICONS, type ControlIcon, setControlIcon } from "./control-icons.ts";

/**
 * In the order in which they are created. The tag button and the play order show the current choice instead of a fixed
 * icon.
 */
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

/** Sets the tooltip of a button and its label for screen readers. */
export function setControlLabel(button: HTMLElement, label: string, tooltip = label): void {
  if (button.ariaLabel !== label) button.ariaLabel = label;
  if (button.dataset["title"] !== tooltip) button.dataset["title"] = tooltip;
}

/** Shows whether a button is switched on. */
export function setPressed(button: HTMLElement, on: boolean): void {
  button.ariaPressed = String(on);
  button.classList.toggle("selected", on);
}

/** Creates buttons for a bar, by name. Errors of their handlers are passed to `report`. */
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
