/** Asks for confirmation before the current bookmark is deleted. The question covers the bar and names the bookmark. */
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import type { DeletableTrack } from "../../types/index.ts";

export interface DeleteConfirmation {
  open(track: DeletableTrack): void;
  /** Closes the question if it is about another track than the current one. */
  update(track: DeletableTrack | null): void;
  close(): void;
}

export interface DeleteConfirmationOptions {
  label: string;
  remove(track: DeletableTrack): unknown;
  error(error: unknown): void;
  /** The element to focus after closing */
  returnTo(): HTMLElement;
}

/** The distance to the edges of the window, in pixels */
const MARGIN = 4;

const isSame = (one: DeletableTrack, other: DeletableTrack | null) => one.id === other?.id && one.url === other.url;

export function createDeleteConfirmation(
  bar: HTMLElement,
  { error, label, remove, returnTo }: DeleteConfirmationOptions,
): DeleteConfirmation {
  let shown: { dialog: HTMLDialogElement; track: DeletableTrack } | null = null;

  function place(dialog: HTMLDialogElement): void {
    const at = bar.getBoundingClientRect();
    const { height, width } = dialog.getBoundingClientRect();
    const within = (place: number, most: number) => Math.max(MARGIN, Math.min(place, most - MARGIN));
    dialog.style.left = `${Math.round(within(at.left + (at.width - width) / 2, window.innerWidth - width))}px`;
    dialog.style.top = `${Math.round(within(at.bottom - height, window.innerHeight - height))}px`;
  }

  function close(): void {
    if (!shown) return;
    const { dialog } = shown;
    shown = null;
    dialog.close();
    dialog.remove();
    if (bar.isConnected) q(returnTo()).smartFocus();
  }

  function makeButton(className: string, text: string, click: () => unknown): HTMLButtonElement {
    const button = makeElement("button", `button ${className}`.trim(), text);
    button.type = "button";
    button.addEventListener("click", click);
    q(button).captureFocus();
    return button;
  }

  return {
    open(track) {
      if (shown) return;
      const dialog = makeElement("dialog", "floating media-delete-track");
      dialog.ariaLabel = label;
      const title = makeElement("p", "media-delete-title", track.title || track.url);
      title.title = track.url;
      title.translate = false;
      const cancel = makeButton("", lang("[[Cancel =b4995d]]"), close);
      const confirm = makeButton("danger", label, async () => {
        close();
        try {
          await remove(track);
        } catch (reason) {
          error(reason);
        }
      });
      const buttons = makeElement("div", "promptButtons");
      buttons.append(cancel, confirm);
      dialog.append(makeElement("p", "", lang("[[Permanently delete this bookmark? =mcdel1]]")), title, buttons);
      dialog.addEventListener("keydown", (event) => event.stopPropagation());
      dialog.addEventListener("cancel", (event) => {
        event.preventDefault();
        close();
      });
      shown = { dialog, track };
      bar.append(dialog);
      dialog.showModal();
      place(dialog);
      q(cancel).smartFocus({ keyboard: true });
    },
    update(track) {
      if (shown && !isSame(shown.track, track)) close();
    },
    close,
  };
}
