/**
 * The column browser of the manager page. Each open folder is a panel in the strip `#menuStack`, each of its items a row. It
 * shows the tree of the open account, `stack` of `BookmarksState`; only removals change that through it. What other subsystems
 * add to it, they put into `neighbours`.
 */
import "./lists.css";
import "./stack-menu.ts";
import "./tools/index.ts";

export { canEditItems, isOn } from "./account.ts";
export { addStackBarActions, type BarOptions } from "./bar-actions.ts";
export { type DeleteOptions, deleteBookmark, deleteStack } from "./deletion.ts";
export { openFolderLinkFromPanel, restoreDocumentOrigin } from "./document-links.ts";
export { clearFolderHash, hasFolderHash, updateFolderHashButtons } from "./folder-hash.ts";
export { addMenu, focusFirstItem, loadMenu, observeAccountBoxHeight } from "./folder-panel.ts";
export {
  addItem,
  checkLoadMoreStacks,
  ensureRowRendered,
  loadStack,
  placeRow,
  reloadListRows,
  takeRow,
} from "./folder-rows.ts";
export { folderLinkDestination, openInternalFolderLink } from "./internal-links.ts";
export { processIcon } from "./item-icon.ts";
export { loadLink } from "./item-panel.ts";
export {
  type DetailsView,
  type DocumentHandle,
  neighbours,
  type SelectionActions,
  type TextDocuments,
} from "./neighbours.ts";
export { canAddToList, makeNewItemInput, updateNewItemInputs } from "./new-item-input.ts";
export { openAddress } from "./open-address.ts";
export { directLinkOpenEnabled, type OpenBehavior, publicOpenBehavior } from "./open-behavior.ts";
export { bindFolderHashChange, openFolderHash, openFolderHashFromRoot } from "./open-folder-hash.ts";
export {
  type Activation,
  itemClick,
  jumpToBookmark,
  navigateToItem,
  openChildStack,
  openItemFromList,
  scrollRowIntoView,
} from "./opening.ts";
export { setPageFaviconFromOwner } from "./page-icon.ts";
export { panelAfter, panelId, panelOfFolder, rowIn } from "./panels.ts";
export { getPinnedFolderId, hasPinnedFolder, openPinnedFolder, setPinnedFolderId } from "./pinned-item.ts";
export { resetPublicCollectionView, syncPublicRootClosedState } from "./public-root.ts";
export { closeAfter, closeCurrentList, openStack } from "./reveal.ts";
export { revealPanel } from "./reveal-panel.ts";
export { makeItem, updateListIcon, updateLists, updateListTitle } from "./row.ts";
export {
  multiSelect,
  multiShiftSelect,
  objMultiSelect,
  resetShiftSelection,
  setRowSelection,
  toggleItemSelection,
} from "./selection.ts";
export { deepRemoveStack } from "./stack-menu.ts";
