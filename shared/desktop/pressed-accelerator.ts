/** Converts pressed keys to the text of a keyboard shortcut, and this text to labels. */
import { isMacPage } from "./accelerators.ts";

type KeyPress = Readonly<{
  key: string;
  code: string;
  metaKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}>;

/** Keys that are held down for a shortcut, and aren't one on their own. Browsers call the Command key "Meta". */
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

const WORDS: ReadonlyMap<string, string> = new Map([
  ["Command", "[[Command =kbd002]]"],
  ["Control", "[[Ctrl =kbd003]]"],
  ["Option", "[[Option =kbd004]]"],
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

/** Alternative names of modifiers in shortcuts */
const ALIASES: ReadonlyMap<string, string> = new Map([
  ["Cmd", "Command"],
  ["Ctrl", "Control"],
]);

/** Returns the label of a key with this English name, as a translation marker if it differs between languages. */
export function keyLabel(name: string): string {
  return WORDS.get(ALIASES.get(name) ?? name) ?? name;
}

/** Whether a key is a modifier */
export function isModifierKey(key: string): boolean {
  return MODIFIERS.has(key);
}

/**
 * Returns the name of a pressed key in a shortcut, or "" if it has none. For letters and digits this is the physical
 * key, because modifiers change the character. Only macOS registers letters by their position on an English keyboard,
 * though; other systems use the letter on the key.
 */
function keyName(key: string, code: string, isMac: boolean): string {
  if (/^f\d{1,2}$/i.test(key) || (!isMac && /^[a-z]$/i.test(key))) return key.toUpperCase();
  const name = KEY_NAMES.get(key) ?? /^(?:Digit(\d)|Key([A-Z]))$/.exec(code)?.slice(1).join("");
  return name ?? (key.length === 1 ? key.toUpperCase() : "");
}

/** Returns the shortcut for a key press, or "" if a modifier or another key is missing. */
export function acceleratorFromEvent(event: KeyPress, isMac: boolean = isMacPage()): string {
  const { altKey, code, ctrlKey, key, metaKey, shiftKey } = event;
  const held = [metaKey && "Command", ctrlKey && "Control", altKey && "Alt", shiftKey && "Shift"].filter(Boolean);
  const name = keyName(key, code, isMac);
  return held.length && name && !isModifierKey(name) ? [...held, name].join("+") : "";
}

/**
 * Returns the labels of a shortcut's keys, as translation markers if they differ between languages. Shortcuts use the
 * names of macOS on every system.
 */
export function acceleratorKeys(accelerator: string, isMac: boolean = isMacPage()): string[] {
  return accelerator
    .split("+")
    .map((part) => part.trim())
    .filter(Boolean)
    .map((part) => {
      const name = part === "CommandOrControl" ? (isMac ? "Command" : "Control") : (ALIASES.get(part) ?? part);
      if (name === "Command" && !isMac) return "Win";
      if (name === "Alt" || name === "Option") return isMac ? "[[Option =kbd004]]" : "Alt";
      return WORDS.get(name) ?? name.toUpperCase();
    });
}
