/**
 * Global shortcuts. Chromium can't receive keys from other programs, so registrations are only stored here, and tests
 * trigger them.
 */
import { platform } from "./platform.ts";

const MODIFIERS: Record<string, string> = {
  command: "command",
  cmd: "command",
  control: "control",
  ctrl: "control",
  commandorcontrol: platform === "darwin" ? "command" : "control",
  cmdorctrl: platform === "darwin" ? "command" : "control",
  alt: "alt",
  option: "alt",
  altgr: "altgr",
  shift: "shift",
  super: "super",
  meta: "super",
};

const KEYS = new Set(
  `plus space tab capslock numlock scrolllock backspace delete insert return enter up down left right home end pageup
  pagedown escape esc volumeup volumedown volumemute medianexttrack mediaprevioustrack mediastop mediaplaypause
  printscreen numdec numadd numsub nummult numdiv`.split(/\s+/),
);

/** Returns the normalized form of a shortcut. Throws if no keyboard has these keys. */
function normalizeAccelerator(accelerator: string): string {
  const parts = accelerator.split("+").map((part) => part.trim().toLowerCase());
  const key = parts.pop() ?? "";
  const modifiers = parts.map((part) => MODIFIERS[part]);
  const isKey = KEYS.has(key) || /^(?:[!-~]|f(?:[1-9]|1\d|2[0-4])|num\d)$/.test(key);
  if (!isKey || modifiers.includes(undefined)) {
    throw new TypeError(`Error processing argument at index 0, conversion failure from ${accelerator}`);
  }
  const name = { esc: "escape", enter: "return" }[key] ?? key;
  return [...new Set(modifiers)].sort().concat(name).join("+");
}

const registered = new Map<string, () => void>();
/** Shortcuts that a test has assigned to another program */
const taken = new Set<string>();

/** Whether the shortcut can ever be triggered: only tests can do this, and only Macs have a Command key */
function canArrive(shortcut: string): boolean {
  return process.send !== undefined && (platform === "darwin" || !shortcut.split("+").includes("command"));
}

export const globalShortcut = {
  register(accelerator: string, callback: () => void): boolean {
    const shortcut = normalizeAccelerator(accelerator);
    if (!canArrive(shortcut) || taken.has(shortcut) || registered.has(shortcut)) return false;
    registered.set(shortcut, callback);
    return true;
  },
  unregister(accelerator: string): void {
    registered.delete(normalizeAccelerator(accelerator));
  },
  unregisterAll(): void {
    registered.clear();
  },
};

/** Presses a shortcut as the user would anywhere in the system. Returns whether the application has registered it. */
export function pressShortcut(accelerator: string): boolean {
  const callback = registered.get(normalizeAccelerator(accelerator));
  callback?.();
  return callback !== undefined;
}

/** Simulates another program that uses a shortcut, or releases it. */
export function setShortcutTaken(accelerator: string, isTaken: boolean): void {
  const shortcut = normalizeAccelerator(accelerator);
  if (isTaken) taken.add(shortcut);
  else taken.delete(shortcut);
}

export function listShortcuts(): string[] {
  return [...registered.keys()];
}
