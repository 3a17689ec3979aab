/**
 * Shortcuts as texts, such as "Alt+Equal": modifiers in a fixed order, then the key by its position on the keyboard,
 * whatever character it produces.
 */

const MODIFIERS = ["Meta", "Control", "Alt", "Shift"] as const;
type Modifier = (typeof MODIFIERS)[number];

const ALIASES: Readonly<Record<string, Modifier>> = {
  Cmd: "Meta",
  Command: "Meta",
  Ctrl: "Control",
  Option: "Alt",
};

/** Keys that aren't letters or digits, with the names shown to users */
const NAMED_KEYS: ReadonlyMap<string, string> = new Map([
  ...["ArrowDown", "ArrowLeft", "ArrowRight", "ArrowUp"].map((code) => [code, code.slice(5)] as const),
  ...["Backspace", "End", "Enter", "Home", "Insert", "PageDown", "PageUp", "Space", "Tab"].map(
    (code) => [code, code] as const,
  ),
  ["Backquote", "`"],
  ["Backslash", "\\"],
  ["BracketLeft", "["],
  ["BracketRight", "]"],
  ["Comma", ","],
  ["Delete", "Del"],
  ["Equal", "="],
  ["Escape", "Esc"],
  ["Minus", "-"],
  ["NumpadAdd", "+"],
  ["NumpadDecimal", "."],
  ["NumpadDivide", "/"],
  ["NumpadMultiply", "*"],
  ["NumpadSubtract", "-"],
  ["Period", "."],
  ["Quote", "'"],
  ["Semicolon", ";"],
  ["Slash", "/"],
]);
const OTHER_KEY = /^(?:Key[A-Z]|Digit\d|Numpad\d|F(?:[1-9]|1\d|2[0-4]))$/;

const ZOOM_KEYS: ReadonlySet<string> = new Set(["Digit0", "Equal", "Minus", "NumpadAdd", "NumpadSubtract"]);
/** These keys move in the lists, with any modifier. */
const LIST_KEYS: ReadonlySet<string> = new Set([
  ...["ArrowDown", "ArrowLeft", "ArrowRight", "ArrowUp"],
  ...["Backspace", "Enter", "Escape", "Space", "Tab"],
]);
const QUICK_BAR = "Alt+KeyQ";
const KIOSK = "Control+Shift+KeyK";

/** What a shortcut is already used for */
export type ShortcutConflict = "search" | "navigation" | "kiosk" | "desktop-toggle";

type Keys = Pick<KeyboardEvent, "metaKey" | "ctrlKey" | "altKey" | "shiftKey" | "code">;

export function isApplePlatform(userAgent: string = navigator.platform || navigator.userAgent): boolean {
  return /Mac|iPhone|iPad|iPod/i.test(userAgent);
}

/** Normalizes a shortcut. Returns "" if the text isn't one. */
export function normalizeShortcut(accelerator: string): string {
  const parts = accelerator
    .split("+")
    .map((part) => part.trim())
    .filter(Boolean);
  const key = parts.pop() ?? "";
  const held = new Set(parts.map((part) => ALIASES[part] ?? part));
  const modifiers = MODIFIERS.filter((modifier) => held.has(modifier));
  const isKnown = (NAMED_KEYS.has(key) || OTHER_KEY.test(key)) && modifiers.length === held.size;
  // Shift alone only produces capital letters.
  return isKnown && modifiers.some((modifier) => modifier !== "Shift") ? [...modifiers, key].join("+") : "";
}

/** The shortcut that is being pressed, or "" */
export function shortcutFromEvent({ altKey, code, ctrlKey, metaKey, shiftKey }: Keys): string {
  const held = [metaKey, ctrlKey, altKey, shiftKey];
  return normalizeShortcut([...MODIFIERS.filter((_, place) => held[place]), code].join("+"));
}

/** The letter of a command such as Ctrl+C. On keyboards without Latin letters, the position of the key is used. */
export function commandLetter({ code, key }: Pick<KeyboardEvent, "code" | "key">): string {
  const letter = /^[\p{ASCII}\p{Script=Latin}]/u.test(key) ? key : code.replace(/^Key/, "");
  return letter.toLowerCase();
}

/** -1 if the keys undo, 1 if they redo, otherwise 0. On Apple devices, Control+Y inserts deleted text. */
export function undoDirection(event: KeyboardEvent, userAgent?: string): -1 | 0 | 1 {
  const letter = event.ctrlKey || event.metaKey ? commandLetter(event) : "";
  if (letter === "z") return event.shiftKey ? 1 : -1;
  return letter === "y" && !isApplePlatform(userAgent) ? 1 : 0;
}

/**
 * Whether a shortcut is being pressed. Settings show it with the characters of an English keyboard, so the key that
 * produces such a character is accepted, too: "=" is Shift+0 on a German keyboard.
 */
export function matchesShortcut(accelerator: string, event: Keys & Pick<KeyboardEvent, "key">): boolean {
  const wanted = normalizeShortcut(accelerator);
  const { altKey, ctrlKey, key, metaKey, shiftKey } = event;
  // When browsers fill in a field, they report a key press without a key.
  if (!wanted || !key) return false;
  if (wanted === shortcutFromEvent(event)) return true;
  const code = wanted.split("+").at(-1)!;
  const isShown = key.toUpperCase() === formatShortcut(wanted).at(-1);
  const isLetter = code.startsWith("Key");
  return isShown && wanted === shortcutFromEvent({ altKey, code, ctrlKey, metaKey, shiftKey: isLetter && shiftKey });
}

/** Whether browsers use this shortcut to zoom */
export function isZoomShortcut(accelerator: string, userAgent?: string): boolean {
  const parts = normalizeShortcut(accelerator).split("+");
  return ZOOM_KEYS.has(parts.at(-1)!) && parts.includes(isApplePlatform(userAgent) ? "Meta" : "Control");
}

/** What a shortcut is already used for, or "" */
export function shortcutConflict(accelerator: string, userAgent?: string): ShortcutConflict | "" {
  const shortcut = normalizeShortcut(accelerator);
  const key = shortcut.split("+").at(-1)!;
  if (!shortcut) return "";
  if (key === "KeyF") return "search";
  if (shortcut === QUICK_BAR) return "navigation";
  if (shortcut === KIOSK) return "kiosk";
  if (shortcut === `${isApplePlatform(userAgent) ? "Meta" : "Control"}+Shift+Space`) return "desktop-toggle";
  return LIST_KEYS.has(key) ? "navigation" : "";
}

/** The names of the keys as users know them; an empty array if the text isn't a shortcut */
export function formatShortcut(accelerator: string, userAgent?: string): string[] {
  const isApple = isApplePlatform(userAgent);
  const names: Readonly<Record<string, string>> = {
    Meta: isApple ? "Command" : "Meta",
    Control: "Ctrl",
    Alt: isApple ? "Option" : "Alt",
  };
  const parts = normalizeShortcut(accelerator).split("+").filter(Boolean);
  return parts.map((part) => names[part] ?? NAMED_KEYS.get(part) ?? part.replace(/^(?:Key|Digit|Numpad)(?=.$)/, ""));
}
