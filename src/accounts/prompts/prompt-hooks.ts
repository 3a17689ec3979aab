/** What the prompts take from subsystems that may be missing. A choice without its hook isn't offered. */

/** How far an import is. */
export interface ImportProgress {
  total_items: number;
  completed_items: number;
}

export interface PromptHooks {
  /** Brings the bookmarks of a file into the open account. */
  importBookmarkFile?: ((file: File, onProgress: (progress: ImportProgress) => void) => Promise<unknown>) | undefined;
  /** Opens the settings where people choose a file to import. */
  openImportSettings?: ((fromKeyboard: boolean) => Promise<unknown>) | undefined;
}

export const promptHooks: PromptHooks = {};
