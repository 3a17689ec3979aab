/** Converts input on the picture of a player to input events for its hidden page. */
import type { KeyboardInputEvent, MouseInputEvent, MouseWheelInputEvent } from "electron";
import type { SharedWidgetInput } from "../../../shared/desktop/index.ts";

export type PlatformInput = MouseInputEvent | MouseWheelInputEvent | KeyboardInputEvent;

const BUTTONS = ["left", "middle", "right"] as const;
const HELD = ["leftbuttondown", "rightbuttondown", "middlebuttondown"] as const;

/** Keys that have other names in Electron than in web pages */
const KEYS: ReadonlyMap<unknown, string> = new Map([
  [" ", "Space"],
  ["ArrowUp", "Up"],
  ["ArrowDown", "Down"],
  ["ArrowLeft", "Left"],
  ["ArrowRight", "Right"],
]);
const KEY = /^(?:[\x21-\x7e]|Enter|Backspace|Delete|Home|End|PageUp|PageDown)$/;

/** Returns the events for an input event from a page, or none if it is invalid. */
export function platformInput(sent: unknown, size: { width: number; height: number }): PlatformInput[] {
  if (typeof sent !== "object" || !sent) return [];
  const input = sent as SharedWidgetInput;
  if ("key" in input) return keyInput(input);
  if (!Number.isFinite(input.x) || !Number.isFinite(input.y)) return [];
  const within = (value: number, most: number) => Math.round(Math.min(Math.max(value, 0), most - 1));
  const place = { x: within(input.x, size.width), y: within(input.y, size.height) };
  switch (input.type) {
    case "mouseMove":
    case "mouseLeave":
      return [
        { type: input.type, ...place, modifiers: HELD.filter((_name, bit) => Number(input.buttons) & (1 << bit)) },
      ];
    case "mouseDown":
    case "mouseUp": {
      const button = BUTTONS[input.button];
      const clickCount = Math.min(Math.max(Math.round(Number(input.clickCount)) || 1, 1), 3);
      return button ? [{ type: input.type, ...place, button, clickCount }] : [];
    }
    case "mouseWheel": {
      const { deltaX, deltaY } = input;
      if (!Number.isFinite(deltaX) || !Number.isFinite(deltaY)) return [];
      // Electron's wheel deltas have the opposite sign.
      return [{ type: input.type, ...place, deltaX: -deltaX, deltaY: -deltaY, canScroll: true }];
    }
    default:
      return [];
  }
}

function keyInput({ key, shift, type }: Extract<SharedWidgetInput, { key: string }>): PlatformInput[] {
  const keyCode = KEYS.get(key) ?? (typeof key === "string" && KEY.test(key) ? key : undefined);
  if (!keyCode || (type !== "keyDown" && type !== "keyUp")) return [];
  const press = { type, keyCode, modifiers: shift === true ? (["shift"] as const).slice() : [] };
  // Without a "char" event, a key neither enters text nor presses a button.
  const isWritten = type === "keyDown" && (key.length === 1 || key === "Enter");
  return isWritten ? [press, { ...press, type: "char" }] : [press];
}
