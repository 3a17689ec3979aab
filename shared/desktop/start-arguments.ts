/**
 * What a manager window tells its page before the page starts: arguments of the page's process, written by the main
 * process when it creates the window and read by the bridge script on every load.
 */

import type { LanguageRecord } from "../language/index.ts";
import type { DesktopWindowAppearance, DesktopWindowKind } from "./records.ts";

export const APPEARANCE_ARGUMENT = "--dovenix-desktop-appearance";
export const LANGUAGE_ARGUMENT = "--dovenix-desktop-language";
export const WINDOW_ARGUMENT = "--dovenix-desktop-window";

/** The kind of window that is no manager, but a player without a track: its page gets a smaller bridge. */
export const EMPTY_PLAYER = "empty-player";

/** The arguments of a manager window's page, or the empty player's. */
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

/** The text after the argument's "="; "" when it is not there. */
export function readStartArgument(commandLine: readonly string[], name: string): string {
  const start = `${name}=`;
  return commandLine.find((argument) => argument.startsWith(start))?.slice(start.length) ?? "";
}

/** The value of an argument that carries JSON; nothing when it is missing or null. Throws when it can't be read. */
export function readStartRecord(commandLine: readonly string[], name: string): unknown {
  const text = readStartArgument(commandLine, name);
  return text ? (JSON.parse(decodeURIComponent(text)) ?? undefined) : undefined;
}
