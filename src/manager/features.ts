/**
 * The features of the manager page, in the order in which they start. Add a line here for a new subsystem. This is also
 * where folders get functions of subsystems that they can't import.
 */
import { enterCode } from "../accounts/devices/index.ts";
import { accountSettings, startAccounts } from "../accounts/index.ts";
import { askToLogOut } from "../accounts/logout/index.ts";
import { firstSteps, onboardingHooks } from "../accounts/onboarding/index.ts";
import { offerStartingChoices, promptHooks, prompts } from "../accounts/prompts/index.ts";
import { addHelperHooks, followLoadedFolders, startAddHelper } from "../add-helper/index.ts";
import { restoreUnsavedEdits } from "../bookmarks/index.ts";
import { isOutsideDesktop } from "../core/preferences/index.ts";
import { installDesktopShell } from "../desktop/index.ts";
import { detailsHooks } from "../details/form/index.ts";
import { prepareDetails, startDetails } from "../details/index.ts";
import { restoreUnsavedDocuments, startDocuments } from "../documents/index.ts";
import {
  encryptionHooks,
  encryptionSettings,
  followUpEncryption,
  startEncryption,
  wholeTreeDecrypted,
} from "../encryption/index.ts";
import {
  beginSearching,
  definePanelStrip,
  installKeyboardNavigation,
  installListSearch,
  installLists,
  restoreTypedItems,
  startRowMotion,
  startTypedTexts,
} from "../lists/index.ts";
import { followPlayback, mediaSettings, startMedia } from "../media/index.ts";
import { startCopySecurity, startQuickBar, startSelection } from "../quick-bar/index.ts";
import { followReminders, loadReminderDialog, reminderService, startReminders } from "../reminders/index.ts";
import { installRequestRunner } from "../server/requests/index.ts";
import { AppState, type Feature, privacyHooks } from "../server/state/index.ts";
import { installSyncEngine } from "../server/sync/index.ts";
import {
  endSettingsWith,
  loadPrivacyDialog,
  loadSettingsScreen,
  mountAppStatus,
  prepareSettings,
} from "../settings/index.ts";
import { backgroundSettings } from "../sharing/background/index.ts";
import { sharingSettings, startSharing } from "../sharing/publish/index.ts";
import { collectionSettings } from "../sharing/settings-pages/index.ts";
import { loadKeptSuggestionsRow } from "../suggestions/account/index.ts";
import { applyFirstRunCuratedThemeIfNeeded, followThemes, startThemes, themeSettings } from "../themes/index.ts";
import { startCapture } from "../transfer/capture/index.ts";
import { importBookmarkFile, importSettings, startClipboard } from "../transfer/index.ts";
import { forgetSnapshots, makeSnapshotButtons } from "../transfer/snapshots/index.ts";
import { switchAccount } from "./account-box.ts";
import { bootstrapManagerPage } from "./bootstrap.ts";
import { connectSuggestions, indexFolders } from "./connect-suggestions.ts";
import { installListController } from "./list-controller.ts";
import { managerHooks } from "./manager-hooks.ts";
import { openSettingsPanel } from "./settings-panel.ts";

export const features: readonly Feature[] = [
  { name: "desktop shell", start: installDesktopShell },
  { name: "panel strip", start: definePanelStrip },
  { name: "lists", start: installLists },
  { name: "row motion", start: startRowMotion },
  { name: "requests", start: installRequestRunner },
  { name: "sync engine", start: installSyncEngine },
  {
    name: "encryption",
    start(visit) {
      encryptionHooks.askToLogOut = askToLogOut;
      encryptionHooks.switchAccount = switchAccount;
      if (isOutsideDesktop) encryptionHooks.forgetAccountData.add(forgetSnapshots);
      startEncryption(visit);
    },
    ready: followUpEncryption,
    settings: encryptionSettings,
  },
  {
    name: "accounts",
    start() {
      managerHooks.confirmEmail = enterCode;
      startAccounts();
    },
    settings: accountSettings,
  },
  {
    name: "typed items",
    start: startTypedTexts,
    // Not awaited, because this needs the server.
    ready: (visit) => void restoreTypedItems(visit),
  },
  { name: "kept edits", ready: () => void restoreUnsavedEdits() },
  {
    name: "folder suggestions",
    start: connectSuggestions,
    ready: indexFolders,
    settings: async () => ({ rows: [await loadKeptSuggestionsRow()] }),
  },
  {
    name: "details",
    start(visit) {
      if (makeSnapshotButtons) detailsHooks.makeSnapshotButtons = makeSnapshotButtons;
      startDetails(visit);
    },
    ready: prepareDetails,
  },
  // `ready` doesn't wait for this.
  { name: "media", start: startMedia, ready: (visit) => void followPlayback(visit), settings: mediaSettings },
  { name: "selection", start: startSelection, ready: startCopySecurity },
  // `ready` doesn't wait for this.
  { name: "quick bar", ready: (visit) => void startQuickBar(visit) },
  {
    name: "reminders",
    start(visit) {
      addHelperHooks.loadReminderPanel = loadReminderDialog;
      addHelperHooks.setReminder = (reminder) => reminderService.setReminder(reminder);
      startReminders(visit);
    },
    ready: (visit) => void followReminders(visit),
  },
  // Not awaited, because this needs the server.
  { name: "documents", start: startDocuments, ready: () => void restoreUnsavedDocuments() },
  { name: "sharing", start: startSharing, settings: sharingSettings },
  { name: "collection settings", settings: collectionSettings },
  { name: "background picture", settings: backgroundSettings },
  {
    name: "themes",
    start(visit) {
      managerHooks.startThemes = startThemes;
      onboardingHooks.applyFirstRunCuratedThemeIfNeeded = applyFirstRunCuratedThemeIfNeeded;
      followThemes(visit);
    },
    settings: themeSettings,
  },
  { name: "clipboard", start: startClipboard },
  { name: "keyboard", start: installKeyboardNavigation },
  {
    name: "settings",
    start(visit) {
      managerHooks.loadSettingsScreen = () => loadSettingsScreen(features);
      privacyHooks.loadPrivacyDialog = loadPrivacyDialog;
      endSettingsWith(visit);
    },
    ready: prepareSettings,
  },
  {
    name: "first steps",
    start() {
      managerHooks.onboarding = { ...firstSteps, ...prompts };
    },
    ready: offerStartingChoices,
  },
  {
    name: "import",
    start() {
      promptHooks.importBookmarkFile = importBookmarkFile;
      promptHooks.openImportSettings = (byKeyboard) => openSettingsPanel({ byKeyboard, page: "import" });
    },
    settings: importSettings,
  },
  { name: "status", ready: (visit) => mountAppStatus(visit) },
  {
    name: "new bookmarks",
    start: startAddHelper,
    ready: (visit) => void wholeTreeDecrypted().then(() => visit.aborted || followLoadedFolders(visit)),
  },
  { name: "account load", start: installListController },
  { name: "page", start: bootstrapManagerPage },
  { name: "browser extension", ready: (visit) => void wholeTreeDecrypted().then(() => startCapture(visit)) },
  { name: "search", start: installListSearch, ready: () => wholeTreeDecrypted().then(beginSearching) },
  { name: "namespaces", start: () => AppState.bookmarks.startNamespaces!() },
];
