/**
 * A compact choice of a folder for menus: a search field, the path to the selected folder, and its first links for
 * recognizing it. The caller supplies the folders, and may refuse a selection.
 */
import "./location-selector.css";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { defineFolderNavigator, FOLDER_NAVIGATOR, type NavigatorLocation } from "../navigator/index.ts";
import { type FolderPreviewOptions, renderFolderPreview } from "../preview/index.ts";

export interface FolderLocationSelectorOptions {
  /** The available folders, including the root if it may be chosen */
  locations: readonly NavigatorLocation[];
  rootLabel?: string;
  selectedFolderId: number | string;
  /** The preview of a folder; null if there is none */
  previewFor(folderId: number): Omit<FolderPreviewOptions, "limit"> | null;
  /** Called when the user has selected a folder. Returning exactly false refuses it. */
  onSelect(folderId: number): unknown;
  /** Called when the height has changed, so that the surrounding element can be positioned again. */
  onResize?(): void;
}

export interface FolderLocationSelector {
  /** Shows another folder, and optionally other available folders, without calling `onSelect`. */
  setLocation(folderId: number | string, locations?: readonly NavigatorLocation[]): void;
  /** Removes everything from the container. */
  destroy(): void;
}

const SELECTOR = "folderLocationSelector";
/** A class of the navigator if its folder has no preview */
const MISSING = "folder-location-missing";
const SHOWN_LINKS = 3;

/** Adds the choice of a folder to a container. */
export function createFolderLocationSelector(
  container: HTMLElement,
  { onResize, onSelect, previewFor, rootLabel, selectedFolderId, ...options }: FolderLocationSelectorOptions,
): FolderLocationSelector {
  defineFolderNavigator();
  container.classList.add(SELECTOR);
  const navigator = document.createElement(FOLDER_NAVIGATOR);
  const preview = makeElement("section", "folderLocationPreview");
  preview.ariaLabel = lang("[[First links in this folder =flsprv]]");
  container.append(navigator, preview);

  let { locations } = options;
  let currentId: number | undefined;
  /** Differs from the selected folder only if that isn't among the locations */
  let shownId = 0;
  let isDestroyed = false;

  function setLocation(folderId: number | string, newLocations?: readonly NavigatorLocation[]): void {
    const id = Number(folderId);
    // The choice may have closed the selector.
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
      const words = lang("[[There is nothing to show in this folder. =flsnon]]");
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
