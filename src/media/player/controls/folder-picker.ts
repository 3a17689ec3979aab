/**
 * The page of the play order's menu for choosing the folder in which to start, if the order goes through all folders.
 */
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import type { FolderLocationSelector } from "../../../folders/location-selector/index.ts";
import type { FolderPin, MediaControlsActions, PlaybackFolders } from "../../types/index.ts";
import { makeBackButton } from "./menu-line.ts";

export interface FolderPickerOptions {
  actions: Partial<Pick<MediaControlsActions, "pinFolder" | "playbackFolders">>;
  pin(): FolderPin | null;
  onResize(): void;
  /** Called when the user wants to go back. */
  leave(keyboard: boolean): void;
}

export interface FolderPicker {
  readonly element: HTMLElement;
  /** What can be focused besides the tree of folders */
  readonly items: readonly HTMLElement[];
  /** Loads the folders. Show the element first. */
  open(): void;
  close(): void;
  /** Adopts a changed pin, unless the user is currently choosing another folder. */
  followPin(earlier: FolderPin | null): void;
}

const ALL = 0;
const idOf = (pin: FolderPin | null) => Number(pin?.id ?? ALL);

function makeButton(className: string, label: string, click: () => void): HTMLButtonElement {
  const button = makeElement("button", `button ${className}`, label);
  button.type = "button";
  button.addEventListener("click", click);
  q(button).captureFocus();
  return button;
}

export function createFolderPicker({ actions, leave, onResize, pin }: FolderPickerOptions): FolderPicker {
  const element = makeElement("div", "media-order-picker");
  element.hidden = true;
  const header = makeElement("header");
  const footer = makeElement("footer");
  const back = makeBackButton(lang("[[Back =b99a26]]"), ({ detail }) => leave(detail === 0));
  const reset = makeButton("plain", lang("[[Reset to all folders =mcorder11]]"), () => {
    select(ALL);
    q(apply.disabled ? back : apply).smartFocus();
  });
  const openFolder = makeButton("plain", "", () => {
    if (openFolderId !== undefined) select(openFolderId);
  });
  const apply = makeButton("primary", lang("[[Apply =mcorder9]]"), () => {
    actions.pinFolder?.(selectedId === ALL ? null : String(selectedId));
    if (idOf(pin()) === selectedId) leave(true);
    else select(selectedId, folders?.getLocations());
  });
  header.append(back, makeElement("h3", "", lang("[[Start folder =mcorder10]]")), reset);
  footer.append(openFolder, apply);
  element.append(header, footer);

  /** Contains the folder tree. It is replaced each time the page opens, which invalidates pending results. */
  let body: HTMLElement | null = null;
  let selector: FolderLocationSelector | null = null;
  let folders: PlaybackFolders | null = null;
  let selectedId = ALL;
  let openFolderId: number | undefined;

  function show(folderId: number, locations?: ReturnType<PlaybackFolders["getLocations"]>): void {
    selectedId = folderId;
    reset.disabled = folderId === ALL;
    const isGone = locations !== undefined && !locations.some(({ id }) => id === folderId);
    apply.disabled = folderId === idOf(pin()) || isGone;
  }

  function select(folderId: number, locations?: ReturnType<PlaybackFolders["getLocations"]>): void {
    show(folderId, locations);
    selector?.setLocation(folderId, locations);
  }

  async function fill(home: HTMLElement): Promise<void> {
    const { createFolderLocationSelector } = await import("../../../folders/location-selector/index.ts");
    if (body !== home) return;
    const found = actions.playbackFolders?.();
    if (!found) return;
    folders = found;
    const locations = found.getLocations();
    selector = createFolderLocationSelector(home, {
      locations,
      previewFor: found.previewFor,
      rootLabel: lang("[[All folders =mcorder5]]"),
      selectedFolderId: idOf(pin()),
      onSelect: (folderId) => show(folderId),
      onResize,
    });
    select(idOf(pin()));
    onResize();

    let openId: string | null = null;
    try {
      openId = await found.openId;
    } catch (error) {
      console.warn("[media controls] The open folder is unknown.", error);
    }
    if (body !== home || openId === null) return;
    const open = found.getLocations().find(({ id }) => String(id) === openId);
    if (!open) return;
    openFolderId = open.id;
    openFolder.disabled = false;
    openFolder.textContent = lang("[[Use open folder: $1 =mcorder12]]").replace("$1", () => open.name);
    onResize();
  }

  function close(): void {
    selector?.destroy();
    body?.remove();
    body = selector = folders = null;
    element.hidden = true;
  }

  return {
    element,
    items: [back, reset, openFolder, apply],
    open() {
      close();
      element.hidden = false;
      for (const button of [reset, openFolder, apply]) button.disabled = true;
      openFolderId = undefined;
      openFolder.textContent = lang("[[Use open folder =mcorder14]]");
      const home = makeElement("div", "media-order-picker-body");
      body = home;
      header.after(home);
      q(back).smartFocus();
      fill(home).catch((error: unknown) => {
        console.error("[media controls] The folders could not be shown.", error);
        if (body === home) leave(true);
      });
    },
    close,
    followPin(earlier) {
      if (!selector || !folders) return;
      const hasMoved = selectedId !== idOf(earlier);
      select(hasMoved ? selectedId : idOf(pin()), folders.getLocations());
    },
  };
}
