/**
 * The features of the manager page in the order in which they start. A new subsystem is one more line here. This is also the
 * place where lower folders get what they need of higher ones.
 */
import { followLoadedFolders, startAddHelper } from "../add-helper/index.ts";
import { installDesktopShell } from "../desktop/index.ts";
import { startDetails } from "../details/index.ts";
import {
  beginSearching,
  definePanelStrip,
  installKeyboardNavigation,
  installListSearch,
  installLists,
  startRowMotion,
  startTypedWords,
  takeUpTypedItems,
} from "../lists/index.ts";
import { startSelection } from "../quick-bar/index.ts";
import { installRequestRunner } from "../server/requests/index.ts";
import { AppState, type Feature } from "../server/state/index.ts";
import { installSyncEngine } from "../server/sync/index.ts";
import { bootstrapManagerPage } from "./bootstrap.ts";
import { installListController } from "./list-controller.ts";

export const features: readonly Feature[] = [
  { name: "desktop shell", start: installDesktopShell },
  { name: "panel strip", start: definePanelStrip },
  { name: "lists", start: installLists },
  { name: "row motion", start: startRowMotion },
  { name: "requests", start: installRequestRunner },
  { name: "sync engine", start: installSyncEngine },
  {
    name: "typed items",
    start: startTypedWords,
    // Nobody waits for the server here.
    ready: (visit) => void takeUpTypedItems(visit),
  },
  { name: "details", start: startDetails },
  { name: "selection", start: startSelection },
  { name: "keyboard", start: installKeyboardNavigation },
  { name: "new bookmarks", start: startAddHelper, ready: followLoadedFolders },
  { name: "account load", start: installListController },
  { name: "page", start: bootstrapManagerPage },
  { name: "search", start: installListSearch, ready: beginSearching },
  { name: "namespaces", start: () => AppState.bookmarks.startNamespaces!() },
];
