/** The files of all screens, as whoever starts the router hands them over. */
import type { RouteAction } from "./route.ts";

/** Files of one kind, by folder and name without their ending. */
export interface PageFileMap<Content> {
  /** Every file as "folder/name". */
  readonly keys: readonly string[];
  /** Loads a file; one that isn't there rejects with the code "MODULE_NOT_FOUND". */
  load(folder: string, name: string): Promise<Content>;
}

export interface ScreenFiles {
  /** Markup texts, as written: with their translation markers. */
  readonly markup: PageFileMap<string>;
  /** Style texts; `insertStyles` shows one. */
  readonly styles: PageFileMap<string>;
  /** Scripts, with the actions that the route table names. */
  readonly scripts: PageFileMap<Record<string, RouteAction>>;
}
