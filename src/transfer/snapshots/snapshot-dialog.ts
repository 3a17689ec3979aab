/**
 * The popover below a bookmark's button for its saved page, with buttons for downloading and deleting it. There is one
 * per page.
 */
import "./snapshot-dialog.css";
import { showHardMessage } from "../../core/notices/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AnchoredPopover, createPopoverFrame, makeElement, makeGlyph } from "../../core/ui/index.ts";
import { snapshotStore } from "./snapshot-store.ts";

const WIDTH = 200;
const GAP = 10;
const DOWNLOAD = "M12 15V3M7 10l5 5 5-5M21 15v4a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-4";
const TRASH = "M3 6h18M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2M10 11v6M14 11v6";

/** A single opening, until it closes */
interface Opening {
  frame: HTMLElement;
  anchor: HTMLElement;
  key: string;
  end: AbortController;
}

export class SnapshotDialog {
  readonly #popover = new AnchoredPopover({ width: WIDTH, anchorGap: GAP, centerHorizontal: true });
  #opening: Opening | undefined;
  #closed: Promise<void> = Promise.resolve();
  /** Whether the question is open, during which the popover is hidden */
  #isAsking = false;

  /** The button below which the popover is open */
  get parentEl(): HTMLElement | undefined {
    return this.#opening?.anchor;
  }

  /** Shows the actions for a snapshot. Does nothing while the popover is open. */
  open(anchor: HTMLElement, key: string): void {
    // It was removed together with its details.
    if (this.#opening && !this.#opening.frame.isConnected) this.close();
    if (this.#opening) return;
    const end = new AbortController();
    this.#closed = new Promise((resolve) => end.signal.addEventListener("abort", () => resolve()));
    const frame = this.#mount(anchor, key);
    this.#opening = { frame, anchor, key, end };
    this.#bind(end.signal);
    this.#popover.open(frame, anchor);
    frame.querySelector("button")!.focus();
  }

  close(): void {
    const opening = this.#opening;
    if (!opening) return;
    this.#opening = undefined;
    const hadFocus = opening.frame.contains(document.activeElement);
    this.#popover.close();
    opening.frame.remove();
    if (hadFocus) opening.anchor.focus({ preventScroll: true });
    opening.end.abort();
  }

  /** Resolves when the popover closes. */
  waitForClose(): Promise<void> {
    return this.#closed;
  }

  #mount(anchor: HTMLElement, key: string): HTMLElement {
    const { frame, scroll } = createPopoverFrame(
      "snapshotOptions",
      lang("[[Saved page: download or delete =snpopt]]"),
      "snapshotOptions",
    );
    frame.role = "group";
    scroll.append(
      makeButton("download-btn", DOWNLOAD, lang("[[Download =snpdow]]"), () => this.#download(key)),
      makeButton("delete-btn", TRASH, lang("[[Delete =lstdel]]"), () => this.#delete(key)),
    );
    // The button is a link, which must not contain other controls.
    anchor.after(frame);
    return frame;
  }

  #bind(signal: AbortSignal): void {
    const isOutside = ({ target }: Event) => !(target instanceof Node && this.#opening?.frame.contains(target));
    const options = { signal, capture: true };
    window.addEventListener("pointerdown", (event) => !this.#isAsking && isOutside(event) && this.close(), options);
    window.addEventListener(
      "keydown",
      (event) => {
        if (event.key !== "Escape" || this.#isAsking) return;
        event.preventDefault();
        event.stopPropagation();
        this.close();
      },
      options,
    );
  }

  async #download(key: string): Promise<void> {
    await snapshotStore.ready();
    await snapshotStore.downloadSnapshot(key);
    this.close();
  }

  async #delete(key: string): Promise<void> {
    const opening = this.#opening!;
    // Otherwise it would cover the question.
    this.#popover.close();
    this.#isAsking = true;
    const isWanted = await ask(
      lang("[[Delete the saved page? =snpdel]]"),
      lang("[[The bookmark stays, but its page will only open with a connection. =snpdeq]]"),
      [
        { label: lang("[[Cancel =b4995d]]"), value: false },
        { label: lang("[[Delete =lstdel]]"), value: true, primary: true },
      ],
      opening.end.signal,
    );
    this.#isAsking = false;
    if (this.#opening !== opening) return;
    if (isWanted) {
      await snapshotStore.ready();
      await snapshotStore.removeSnapshot(key);
      await snapshotStore.bumpSyncIndex();
      for (const view of document.querySelectorAll(`[data-snapshot-key="${CSS.escape(key)}"]`)) {
        view.removeAttribute("data-snapshot-key");
      }
      this.close();
    } else if (opening.frame.isConnected) this.#popover.open(opening.frame, opening.anchor);
    else this.close();
  }
}

function makeButton(className: string, lines: string, label: string, press: () => Promise<void>): HTMLButtonElement {
  const button = makeElement("button", `button plain ${className}`);
  button.type = "button";
  button.append(makeGlyph(lines), label);
  button.addEventListener("click", (event) => {
    event.stopPropagation();
    press().catch((error: unknown) => {
      console.error("A saved page could not be downloaded or deleted.", error);
      showHardMessage(lang("[[That didn’t work. Please try again. =snperr]]"));
    });
  });
  return button;
}

export const snapshotDialog: SnapshotDialog = new SnapshotDialog();
