/** The files of all screens, which are passed to the router when it starts */
import type { RouteAction } from "./route.ts";

/** Files of one kind, by folder and name without extension */
export interface PageFileMap<Content> {
  /** The keys of all files, as "folder/name" */
  readonly keys: readonly string[];
  /** Loads a file. Rejects with the code "MODULE_NOT_FOUND" if it doesn't exist. */
  load(folder: string, name: string): Promise<Content>;
}

export interface ScreenFiles {
  /** Markup with its translation markers */
  readonly markup: PageFileMap<string>;
  /** Styles, to be added with `insertStyles` */
  readonly styles: PageFileMap<string>;
  /** Scripts with the actions named in the route table */
  readonly scripts: PageFileMap<Record<string, RouteAction>>;
}
