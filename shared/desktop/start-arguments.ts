/**
 * Arguments with which the main process passes data to a manager window's page before it starts. The main process adds
 * them when it creates the window, and the bridge script reads them whenever the page is loaded.
 */
import type { LanguageRecord } from "../language/index.ts";
import type { DesktopWindowAppearance, DesktopWindowKind } from "./records.ts";

export const APPEARANCE_ARGUMENT = "--dovenix-desktop-appearance";
export const LANGUAGE_ARGUMENT = "--dovenix-desktop-language";
export const WINDOW_ARGUMENT = "--dovenix-desktop-window";

/** The kind of the window that shows an empty player instead of a manager. Its page has a smaller bridge. */
export const EMPTY_PLAYER = "empty-player";

/** Returns the arguments for the page of a manager window or of the empty player. */
export function startArguments(
  appearance: DesktopWindowAppearance,
  language: LanguageRecord | undefined,
  kind: DesktopWindowKind | typeof EMPTY_PLAYER,
): string[] {
  return [
    `${APPEARANCE_ARGUMENT}=${encodeURIComponent(JSON.stringify(appearance))}`,
    `${LANGUAGE_ARGUMENT}=${encodeURIComponent(JSON.stringify(language ?? null))}`,
    `${WINDOW_ARGUMENT}=${kind}`,
  ];
}

/** Returns the text after an argument's "=", or "" if the argument is missing. */
export function readStartArgument(commandLine: readonly string[], name: string): string {
  const start = `${name}=`;
  return commandLine.find((argument) => argument.startsWith(start))?.slice(start.length) ?? "";
}

/**
 * Returns the value of an argument that contains JSON, or undefined if it is missing or null. Throws if it can't be
 * parsed.
 */
export function readStartRecord(commandLine: readonly string[], name: string): unknown {
  const text = readStartArgument(commandLine, name);
  return text ? (JSON.parse(decodeURIComponent(text)) ?? undefined) : undefined;
}
