/**
 * The buttons for a bookmark's saved page, at the end of its details: viewing it, saving it with the browser extension,
 * getting that extension, and more. Only those that are currently useful are shown.
 */
import "./snapshot-buttons.css";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { outsideLink, pageOrigin } from "../../core/addresses/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { isEdge, isFirefox } from "../../core/preferences/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { loadForButton } from "../../details/panels/index.ts";
import { account } from "../../server/state/index.ts";
import { hasExtension, loadExtensionBridge } from "../capture/index.ts";
import { snapshotKey, snapshotStore } from "./snapshot-store.ts";

const EYE =
  "M2.1 12.300a1 1 0 0 1 0-.700 10.750 10.750 0 0 1 19.800 0 1 1 0 0 1 0 .700 10.750 10.750 0 0 1-19.800 0M9 12a3 3 0 1 0 6 0 3 3 0 0 0-6 0";
const SAVE = "M12 13v8M8 17l4 4 4-4M4.4 15.300A7 7 0 1 1 15.700 8h1.800a4.500 4.500 0 0 1 2.400 8.300";
const MORE = "M11 12a1 1 0 1 0 2 0 1 1 0 1 0-2 0M18 12a1 1 0 1 0 2 0 1 1 0 1 0-2 0M4 12a1 1 0 1 0 2 0 1 1 0 1 0-2 0";

/** Functions that update open details after changes in other windows */
const views = new Set<() => void>();

function followStore(refresh: () => void): void {
  views.add(refresh);
  snapshotStore.setOnSyncChangeCallback(() => {
    for (const view of views) view();
  });
}

/** Creates the buttons for a link. `isCurrent`: whether its details are still open. */
export async function makeSnapshotButtons(record: StackRecord, isCurrent: () => boolean): Promise<HTMLElement[]> {
  await snapshotStore.ready();
  const key = snapshotKey(account.hash, record.stack_id);
  const view = makeButton("view stackViewButton", EYE, "stackViewButtonIcon", lang("[[View the saved page =snpvie]]"));
  const saveOnline = makeButton(
    "save stackSaveOnlineButton",
    SAVE,
    "stackSyncOfflineButtonIcon",
    lang("[[Save the page on this device =snponl]]"),
  );
  const save = makeButton(
    "save stackSaveButton",
    SAVE,
    "stackSaveButtonIcon",
    lang("[[Save the page with the browser extension =snpext]]"),
  );
  const options = makeButton(
    "snapshotOptionsButton",
    MORE,
    "snapshotOptionsIcon",
    lang("[[Saved page: download or delete =snpopt]]"),
  );

  const refresh = () => {
    if (!isCurrent()) {
      views.delete(refresh);
      return;
    }
    const isSaved = snapshotStore.getKeys().includes(key);
    if (isSaved) view.dataset["snapshotKey"] = key;
    else delete view.dataset["snapshotKey"];
    view.hidden = options.hidden = !isSaved;
    saveOnline.hidden = isSaved || !hasExtension();
    save.hidden = isSaved || hasExtension() || !extensionShop();
  };
  followStore(refresh);
  refresh();

  // Opens in a new tab, so that the lists stay as they are
  view.href = `${pageOrigin}/snapshot.html#load/${account.hash}/${key.toLowerCase()}`;
  view.target = "_blank";
  onPress(saveOnline, async () => {
    await saveOnDevice(saveOnline, record, key);
    refresh();
  });
  onPress(save, offerExtension);
  onPress(options, async () => {
    const loaded = await loadForButton(options, () => import("./snapshot-dialog.ts"));
    const shown = view.dataset["snapshotKey"];
    if (!loaded || !shown || !isCurrent()) return;
    options.classList.add("down", "selected");
    loaded.snapshotDialog.open(options, shown);
    await loaded.snapshotDialog.waitForClose();
    options.classList.remove("down", "selected");
    refresh();
  });
  return [view, saveOnline, save, options];
}

function makeButton(className: string, lines: string, iconClass: string, label: string): HTMLAnchorElement {
  const button = makeElement("a", `button iconButton basic-tooltip ${className}`);
  button.href = "#";
  button.ariaLabel = button.dataset["title"] = label;
  button.append(makeGlyph(lines, `icon ${iconClass}`));
  q(button).captureFocus();
  return button;
}

function onPress(button: HTMLElement, act: () => Promise<void>): void {
  button.addEventListener("click", (event) => {
    event.preventDefault();
    event.stopPropagation();
    if (button.ariaBusy !== "true") void act();
  });
}

async function saveOnDevice(button: HTMLElement, record: StackRecord, key: string): Promise<void> {
  button.ariaBusy = "true";
  const loader = makeElement("span", "loader");
  button.append(loader);
  try {
    const { getOfflineSnapshot } = await loadExtensionBridge();
    const saved = await getOfflineSnapshot(record);
    // A different key would belong to another bookmark.
    if (saved.toLowerCase() !== key.toLowerCase()) throw new Error(`The extension has returned "${saved}".`);
    snapshotStore.addSnapshotKey(key);
    await snapshotStore.bumpSyncIndex();
  } catch (error) {
    console.error("A page could not be saved on this device.", error);
    showHardMessage(lang("[[The page could not be saved. Please try again. =snpfai]]"));
  } finally {
    loader.remove();
    button.ariaBusy = null;
  }
}

/** The address of the extension for this browser, if this build has one */
function extensionShop(): string | undefined {
  return outsideLink(isFirefox ? "FIREFOX" : isEdge ? "EDGE" : "CHROME");
}

async function offerExtension(): Promise<void> {
  const isWanted = await ask(
    lang("[[Save the page with the browser extension =snpext]]"),
    lang("[[The browser extension saves this page so that you can read it offline, too. =snpask]]"),
    [
      { label: lang("[[Not now =capnot]]"), value: false },
      { label: lang("[[Get the extension =snpget]]"), value: true, primary: true },
    ],
  );
  if (isWanted) window.open(extensionShop(), "_blank", "noopener");
}
