/**
 * Keyboard shortcuts in their text form, such as "CommandOrControl+Shift+Space": checks one, gives it the names of a
 * platform and makes the label that people read. The bridge wrappers and the pages that show a shortcut call this.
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

/** Whether the page runs on macOS. */
export function isMacPage(): boolean {
  return navigator.platform.startsWith("Mac");
}

function isKnownPart(part: string): boolean {
  return KNOWN_NAMES.has(part) || FUNCTION_KEY_LETTER_OR_DIGIT.test(part);
}

/** The same text when it is a shortcut of two to five known parts, else the empty text. */
export function validateAccelerator(accelerator: unknown): string {
  if (typeof accelerator !== "string" || accelerator.length > LONGEST) return "";
  const parts = accelerator.split("+");
  return parts.length >= 2 && parts.length <= 5 && parts.every(isKnownPart) ? accelerator : "";
}

/** The shortcut with the platform's own names for its modifiers; the empty text when it is not valid. */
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

/** The shortcut as people read it, such as "Ctrl + Shift + Space"; the empty text when it is not valid. */
export function acceleratorLabel(accelerator: unknown, isMac: boolean = isMacPage()): string {
  return platformAccelerator(accelerator, isMac)
    .split("+")
    .map((part) => (!isMac && /^(?:Command|Cmd)$/.test(part) ? "Win" : (LABELS.get(part) ?? part)))
    .join(" + ");
}
