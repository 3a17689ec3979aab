/** The rules of the version log: comparing versions, and splitting the notes of a release */
import { compareVersions } from "../../../shared/protocol/index.ts";

/** One part of a release's notes */
export interface VersionLogMessagePart {
  /** The kind of change, as written in the notes; "" for text before the first kind */
  type: string;
  message: string;
}

/** 1 if `a` is the higher version, -1 if it is the lower one, 0 if they are equal */
export function compareDottedVersions(a: string | undefined, b: string | undefined): number {
  // The function for updates has the opposite order of arguments.
  return compareVersions(b, a);
}

/** "-New-", at the beginning or after a space. If another one follows immediately, that is part of the text. */
const MARKER = /(?:^|\s)-\s*([A-Za-z]+)\s*-\s*/g;

/** Splits notes such as "Faster sync. -New- Tags in search. -Fixed- Crash on start." */
export function parseVersionLogMessage(text: string | undefined): VersionLogMessagePart[] {
  const notes = text ?? "";
  const markers = [...notes.matchAll(MARKER)];
  if (!markers.length) return [{ type: "", message: notes.trim() }];
  const parts = markers.map((marker, place) => ({
    type: marker[1]!,
    message: notes.slice(marker.index + marker[0].length, markers[place + 1]?.index).trim(),
  }));
  return [{ type: "", message: notes.slice(0, markers[0]!.index).trim() }, ...parts].filter(({ message }) => message);
}
