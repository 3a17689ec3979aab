/** Rules of the version log: which version is the higher one, and what the notes of a release consist of. */
import { compareVersions } from "../../../shared/protocol/index.ts";

/** One part of a release's notes. */
export interface VersionLogMessagePart {
  /** What kind of change it is, as its makers call it; "" for words before the first kind. */
  type: string;
  message: string;
}

/** 1 when `a` is the higher version, -1 when it is the lower one, 0 when they are equal. */
export function compareDottedVersions(a: string | undefined, b: string | undefined): number {
  // The updates ask the other way round: how much newer an offered version is.
  return compareVersions(b, a);
}

/** "-New-", at the beginning or after a space. One that follows another at once is words of that one. */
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
