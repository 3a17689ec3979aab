/**
 * Keyboard shortcuts as text, such as "CommandOrControl+Shift+Space": validates them, converts them to the names of a
 * platform and returns labels. Used by the bridge wrappers and by pages that show shortcuts.
 */

const MODIFIERS = ["CommandOrControl", "Command", "Cmd", "Control", "Ctrl", "Alt", "Option", "Shift"];
const NAMED_KEYS = [
  ...["Space", "Return", "Enter", "Escape", "Backspace", "Delete", "Tab", "Plus"],
  ...["Up", "Down", "Left", "Right"],
  ...["-", "=", ".", ",", "/", "\\", ";", "'", "[", "]", "`"],
];
const KNOWN_NAMES: ReadonlySet<string> = new Set([...MODIFIERS, ...NAMED_KEYS]);
const FUNCTION_KEY_LETTER_OR_DIGIT = /^(?:F\d{1,2}|[A-Z]|\d)$/;

const LONGEST = 80;
const LABELS: ReadonlyMap<string, string> = new Map([
  ["Cmd", "Command"],
  ["Control", "Ctrl"],
  ["Escape", "Esc"],
  ["Plus", "+"],
]);

/** Whether the page runs on macOS */
export function isMacPage(): boolean {
  return navigator.platform.startsWith("Mac");
}

function isKnownPart(part: string): boolean {
  return KNOWN_NAMES.has(part) || FUNCTION_KEY_LETTER_OR_DIGIT.test(part);
}

/** Returns the text unchanged if it is a shortcut of two to five known keys, and "" otherwise. */
export function validateAccelerator(accelerator: unknown): string {
  if (typeof accelerator !== "string" || accelerator.length > LONGEST) return "";
  const parts = accelerator.split("+");
  return parts.length >= 2 && parts.length <= 5 && parts.every(isKnownPart) ? accelerator : "";
}

/** Returns the shortcut with the platform's own names of the modifiers, or "" if it isn't valid. */
export function platformAccelerator(accelerator: unknown, isMac: boolean = isMacPage()): string {
  const names = new Map(
    isMac
      ? [
          ["CommandOrControl", "Command"],
          ["Alt", "Option"],
        ]
      : [["CommandOrControl", "Ctrl"]],
  );
  return validateAccelerator(accelerator)
    .split("+")
    .map((part) => names.get(part) ?? part)
    .join("+");
}

/** Returns a label such as "Ctrl + Shift + Space", or "" if the shortcut isn't valid. */
export function acceleratorLabel(accelerator: unknown, isMac: boolean = isMacPage()): string {
  return platformAccelerator(accelerator, isMac)
    .split("+")
    .map((part) => (!isMac && /^(?:Command|Cmd)$/.test(part) ? "Win" : (LABELS.get(part) ?? part)))
    .join(" + ");
}
