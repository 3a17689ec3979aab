/** Turns pressed keys into the text form of a keyboard shortcut, and that form into what people read. */
import { IS_MAC, translate } from "./texts.ts";

type KeyPress = Pick<KeyboardEvent, "key" | "code" | "metaKey" | "ctrlKey" | "altKey" | "shiftKey">;

/** The keys that a shortcut is held with; alone they make none. "Meta" is how the browser calls the first. */
const MODIFIERS: ReadonlySet<string> = new Set(["Command", "Control", "Alt", "Shift", "Meta"]);

const KEY_NAMES: ReadonlyMap<string, string> = new Map([
  ...[" ", "Spacebar", "Space"].map((key) => [key, "Space"] as const),
  ["Enter", "Return"],
  ["Escape", "Escape"],
  ["Esc", "Escape"],
  ...["Up", "Down", "Left", "Right"].map((name) => [`Arrow${name}`, name] as const),
  ...["Backspace", "Delete", "Tab"].map((name) => [name, name] as const),
  ["+", "Plus"],
  ["=", "Plus"],
  ["_", "-"],
  ...["-", ".", ",", "/", "\\", ";", "'", "[", "]", "`"].map((name) => [name, name] as const),
]);

const KEY_LABEL_MARKERS: ReadonlyMap<string, string> = new Map([
  // What is printed on the keys; a shortcut's text has the names of macOS on every system.
  ["Command", IS_MAC ? "[[Command =kbd002]]" : "Win"],
  ["Cmd", IS_MAC ? "[[Command =kbd002]]" : "Win"],
  ["Control", "[[Ctrl =kbd003]]"],
  ["Ctrl", "[[Ctrl =kbd003]]"],
  ["Alt", IS_MAC ? "[[Option =kbd004]]" : "Alt"],
  ["Option", IS_MAC ? "[[Option =kbd004]]" : "Alt"],
  ["Shift", "[[Shift =kbd005]]"],
  ["Space", "[[Space =kbd006]]"],
  ["Return", "[[Return =kbd007]]"],
  ["Enter", "[[Enter =kbd016]]"],
  ["Escape", "[[Esc =kbd008]]"],
  ["Esc", "[[Esc =kbd008]]"],
  ["Backspace", "[[Backspace =kbd009]]"],
  ["Delete", "[[Delete =kbd010]]"],
  ["Tab", "[[Tab =kbd011]]"],
  ["Up", "[[Up =kbd012]]"],
  ["Down", "[[Down =kbd013]]"],
  ["Left", "[[Left =kbd014]]"],
  ["Right", "[[Right =kbd015]]"],
  ["Plus", "+"],
]);

/** Whether this is a key that a shortcut is held with. */
export function isModifierKey(key: string): boolean {
  return MODIFIERS.has(key);
}

/**
 * The name of a pressed key in a shortcut, "" when it has none. Letters and digits follow the physical key: held
 * modifiers change the character that it writes.
 */
function normalizeDesktopHotkeyKey(key: string, code: string): string {
  if (/^f\d{1,2}$/i.test(key)) return key.toUpperCase();
  const name = KEY_NAMES.get(key) ?? /^(?:Digit(\d)|Key([A-Z]))$/.exec(code)?.slice(1).join("");
  return name ?? (key.length === 1 ? key.toUpperCase() : "");
}

/** The shortcut that a key press stands for, "" when it lacks a modifier or another key. */
export function desktopHotkeyFromEvent(event: KeyPress): string {
  const held = [
    event.metaKey && "Command",
    event.ctrlKey && "Control",
    event.altKey && "Alt",
    event.shiftKey && "Shift",
  ].filter(Boolean);
  const key = normalizeDesktopHotkeyKey(event.key, event.code);
  return held.length && key && !isModifierKey(key) ? [...held, key].join("+") : "";
}

/** The shortcut as people read it, in the page's language. */
export function formatAccelerator(accelerator: string): string {
  return accelerator
    .split("+")
    .map((part) => part.trim())
    .map((part) => (part === "CommandOrControl" ? (IS_MAC ? "Command" : "Ctrl") : part))
    .map((part) => translate(KEY_LABEL_MARKERS.get(part) ?? part.toUpperCase()))
    .join(" + ");
}
