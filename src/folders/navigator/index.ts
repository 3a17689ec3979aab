/**
 * The folder navigator: the element for choosing a folder or naming new ones. Call `defineFolderNavigator` before
 * creating one, and `settle` before saving its choice.
 */
import { FolderNavigatorElement } from "./folder-navigator.ts";
import { FOLDER_NAVIGATOR } from "./types.ts";

export { nextListIndexForKey } from "./list-keys.ts";
export { navigatorHooks } from "./navigator-hooks.ts";
export { FOLDER_NAVIGATOR, type FolderChange, type FolderNavigatorConfig, type NavigatorLocation } from "./types.ts";
export type { FolderNavigatorElement };

declare global {
  interface HTMLElementTagNameMap {
    "dovenix-folder-navigator": FolderNavigatorElement;
  }
}

/** Registers the element. Further calls do nothing. */
export function defineFolderNavigator(): void {
  if (!customElements.get(FOLDER_NAVIGATOR)) customElements.define(FOLDER_NAVIGATOR, FolderNavigatorElement);
}
