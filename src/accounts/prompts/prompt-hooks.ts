/** What the prompts need from subsystems that may be missing. A choice without its function isn't offered. */

/** The progress of an import */
export interface ImportProgress {
  total_items: number;
  completed_items: number;
}

export interface PromptHooks {
  /** Imports the bookmarks of a file into the open account. */
  importBookmarkFile?: ((file: File, onProgress: (progress: ImportProgress) => void) => Promise<unknown>) | undefined;
  /** Opens the settings for importing a file. */
  openImportSettings?: ((fromKeyboard: boolean) => Promise<unknown>) | undefined;
}

export const promptHooks: PromptHooks = {};
