/**
 * The column browser of the manager page. Each open folder is a panel in the strip `#menuStack`, and each of its items
 * a row. It shows the tree of the open account, `stack` of `BookmarksState`, and changes it only to remove items. Other
 * subsystems register their own kinds of panels (`registerPanelKind`), and provide functions for the lists in
 * `listHooks`.
 *
 * - `strip/`, `panels/`, `rows/`: the elements, from the outside in
 * - `opening/`: what a click or an address opens
 * - `keyboard/`: which code handles a key
 * - `selection/`: selecting several items
 * - `search/`, `drag/`, `menus/`
 * - `look/`: settings for the look of the lists
 * - `site-data/`: loading icons and titles
 */
import { addingHooks } from "../bookmarks/index.ts";
import { installRowDrag } from "./drag/row-drag.ts";
import { installTouchDrag } from "./drag/touch-drag.ts";
import { installLook } from "./look/index.ts";
import { installPins } from "./opening/pinned-item.ts";
import { installIconRenewal } from "./rows/icons-in-view.ts";
import { installItemIcons } from "./rows/item-icon.ts";
import { installRowEvents } from "./rows/row-events.ts";
import { installSelection } from "./selection/selection.ts";
import { installBackgroundProxy } from "./site-data/background-proxy.ts";
import { installListActivity } from "./site-data/list-activity.ts";
import { loadSiteData } from "./site-data/site-data-of-link.ts";
import { installStackMenu } from "./stack-menu.ts";

export type { DragPartner, RemovalPreview } from "./drag/drag-partner.ts";
export { EdgeScroll } from "./drag/edge-scroll.ts";
export { canMoveInto } from "./drag/held-row.ts";
export { ignoreRelease } from "./drag/ignore-release.ts";
export { DragPreviewMotion } from "./drag/motion/drag-preview.ts";
export { playFolderSwell } from "./drag/motion/folder-swell.ts";
export { startRowMotion } from "./drag/motion/row-motion.ts";
export { destinationFor, moveDroppedRows } from "./drag/move-dropped-row.ts";
export { isMovePending } from "./drag/moved-rows.ts";
export { PlaceMarker } from "./drag/place-marker.ts";
export { startRowDrag } from "./drag/row-drag.ts";
export { attachTouchDrag } from "./drag/touch-drag.ts";
export { focusLists } from "./keyboard/control-keys.ts";
export { installKeyboardNavigation } from "./keyboard/keyboard-navigation.ts";
export { listHooks, type SelectionActions, type ShareControl } from "./list-hooks.ts";
export {
  applyAccountDisplaySettings,
  applyBackgroundBlur,
  bindAvatarUpload,
  clearBackgroundImage,
  setBackgroundImage,
  setListBrightness,
  setPictureBrightness,
  showBlendMode,
  showListColors,
  showPageTitle,
  storedBackgroundImage,
} from "./look/index.ts";
export { setPageFaviconFromOwner } from "./look/page-icon.ts";
export { collectionNameOfItem, collectionPageAddress } from "./opening/collection-page.ts";
export { openFolderLinkFromPanel, restoreDocumentOrigin } from "./opening/document-links.ts";
export { hasFolderHash } from "./opening/folder-hash.ts";
export { folderLinkDestination, openInternalFolderLink } from "./opening/internal-links.ts";
export { openAddress, openInPreferredTab } from "./opening/open-address.ts";
export { publicOpenBehavior } from "./opening/open-behavior.ts";
export { bindFolderHashChange, openFolderHash } from "./opening/open-folder-hash.ts";
export {
  type Activation,
  jumpToBookmark,
  navigateToItem,
  openChildStack,
  openItemFromList,
} from "./opening/opening.ts";
export { hasPinnedFolder, openPinnedFolder } from "./opening/pinned-item.ts";
export { closeAfter, closeCurrentList, closeMissingItem, goToItem, openStack, showInFolder } from "./opening/reveal.ts";
export { addStackBarActions } from "./panels/bar-actions.ts";
export { focusOpenItem, loadMenu } from "./panels/folder-panel.ts";
export { startPath, syncPublicRootClosedState } from "./panels/open-path.ts";
export { type PanelKind, registerPanelKind } from "./panels/panel-kinds.ts";
export {
  clearPanels,
  folderPanels,
  newItemSlot,
  panelAfter,
  panelId,
  panelOfFolder,
  rowIn,
  rowsIn,
  setRowOpen,
} from "./panels/panels.ts";
export { resetPublicCollectionView } from "./panels/public-root.ts";
export { returnFocus } from "./panels/return-focus.ts";
export { scrollRowIntoView } from "./panels/reveal-row.ts";
export { alignLists } from "./rows/align-lists.ts";
export {
  confirmByTyping,
  deleteBookmark,
  ignoreReportedError,
  isProtectedFolder,
  markAsDestructive,
  rememberFocusedRow,
} from "./rows/deletion.ts";
export {
  addItem,
  buildRowsSoon,
  checkLoadMoreStacks,
  loadStack,
  placeRow,
  reloadListRows,
  removeRow,
} from "./rows/folder-rows.ts";
export { processIcon, proxiedIcon } from "./rows/item-icon.ts";
export { markRows } from "./rows/mark-rows.ts";
export { canAddToList, restoreTypedItems, updateNewItemInputs } from "./rows/new-item-input.ts";
export { makeItem, titleOf, updateListIcon, updateLists, updateListTitle } from "./rows/row.ts";
export { markSharedFolders, SHARE_LINES } from "./rows/shared-mark.ts";
export { startTypedTexts } from "./rows/typed-texts.ts";
export { beginSearching, installListSearch, isSearching } from "./search/list-search.ts";
export { deselectItems, multiSelect, objMultiSelect, renewSelection } from "./selection/selection.ts";
export {
  applyMissingFields,
  applyPreparedProxyIcons,
  applySuggestion,
  proxyFieldsToApply,
  type SiteDataField,
} from "./site-data/apply-site-data.ts";
export { backgroundProxy } from "./site-data/background-proxy.ts";
export { backgroundProxyActivityGate } from "./site-data/list-activity.ts";
export { followPage } from "./site-data/site-data-of-link.ts";
export { askAboutLink } from "./site-data/site-data-request.ts";
export { deepRemoveStack } from "./stack-menu.ts";
export { stickyStacks } from "./sticky-stacks.ts";
export {
  COMPACT_LAYOUT,
  definePanelStrip,
  getColumnHapticsEnabled,
  getColumnSnapEnabled,
  type PanelStrip,
  setColumnHapticsEnabled,
  setColumnSnapEnabled,
  supportsColumnSnap,
} from "./strip/index.ts";

let installed = false;

/** Sets up the lists once for the page's lifetime. */
export function installLists(): void {
  if (installed) return;
  installed = true;
  installStackMenu();
  installItemIcons();
  installIconRenewal();
  installSelection();
  installRowEvents();
  installPins();
  installLook();
  installListActivity();
  installBackgroundProxy();
  installTouchDrag();
  installRowDrag();
  addingHooks.loadSiteData = loadSiteData;
}
