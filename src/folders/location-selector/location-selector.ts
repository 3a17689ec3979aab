/**
 * A small choice of a folder for menus: a field that finds folders, the way to the chosen one, and its first links to recognise
 * it by. The caller says which folders there are and may refuse one.
 */
import "./location-selector.css";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { defineFolderNavigator, FOLDER_NAVIGATOR, type NavigatorLocation } from "../navigator/index.ts";
import { type FolderPreviewOptions, renderFolderPreview } from "../preview/index.ts";

export interface FolderLocationSelectorOptions {
  /** The folders to choose from, the root among them if it may be chosen. */
  locations: readonly NavigatorLocation[];
  rootLabel?: string;
  selectedFolderId: number | string;
  /** What to show of a folder; null where there is nothing. */
  previewFor(folderId: number): Omit<FolderPreviewOptions, "limit"> | null;
  /** Somebody has chosen a folder. Exactly false refuses it. */
  onSelect(folderId: number): unknown;
  /** The choice has another height now: whoever has placed what it stands in places that anew. */
  onResize?(): void;
}

export interface FolderLocationSelector {
  /** Shows another folder, and with new locations others to choose from. Calls no `onSelect`. */
  setLocation(folderId: number | string, locations?: readonly NavigatorLocation[]): void;
  /** Takes everything out of the container. */
  destroy(): void;
}

const SELECTOR = "folderLocationSelector";
/** On a navigator whose folder has nothing to show. */
const MISSING = "folder-location-missing";
const SHOWN_LINKS = 3;

/** Puts the choice of a folder into a container. */
export function createFolderLocationSelector(
  container: HTMLElement,
  { onResize, onSelect, previewFor, rootLabel, selectedFolderId, ...options }: FolderLocationSelectorOptions,
): FolderLocationSelector {
  defineFolderNavigator();
  container.classList.add(SELECTOR);
  const navigator = document.createElement(FOLDER_NAVIGATOR);
  const preview = makeElement("section", "folderLocationPreview");
  preview.ariaLabel = lang("[[First links of the folder =flsprv]]");
  container.append(navigator, preview);

  let { locations } = options;
  let currentId: number | undefined;
  /** Another one than the current only where that isn't among the locations. */
  let shownId = 0;
  let isDestroyed = false;

  function setLocation(folderId: number | string, newLocations?: readonly NavigatorLocation[]): void {
    const id = Number(folderId);
    // Whoever has chosen may have closed the choice with that.
    if (isDestroyed || (id === currentId && !newLocations)) return;
    currentId = id;
    if (newLocations) {
      locations = newLocations;
      navigator.configure({ locations, rootLabel, selectedFolderId: id, existingOnly: true, searchAbovePath: true });
    } else if (navigator.selectedFolderId !== id) navigator.selectedFolderId = id;
    shownId = navigator.selectedFolderId;

    preview.replaceChildren();
    const look = previewFor(id);
    if (look) renderFolderPreview(preview, { ...look, limit: SHOWN_LINKS });
    else {
      const words = lang("[[There is nothing to show of this folder. =flsnon]]");
      preview.append(makeElement("p", "folderPreviewEmpty", words));
    }
    navigator.classList.toggle(MISSING, !look);
    onResize?.();
  }

  navigator.addEventListener("dovenix-folder-change", ({ detail: { parentId } }) => {
    const isKnown = locations.some(({ id }) => id === parentId);
    if (isKnown && onSelect(parentId) !== false) setLocation(parentId);
    else navigator.selectedFolderId = shownId;
  });
  setLocation(selectedFolderId, locations);

  return {
    setLocation,
    destroy() {
      isDestroyed = true;
      navigator.remove();
      preview.remove();
      container.classList.remove(SELECTOR);
    },
  };
}
