/**
 * Drags a row: from the press on, through lists that make room for it, until it is dropped, or until the drag ends without a
 * trace. There is one at a time. What a drag partner shows is dragged by the same hand: it calls `startRowDrag` itself.
 */
import { FOLDER, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { SyncEvent } from "../../../shared/protocol/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, account, canEditItems, isPublicPage } from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { panelOfFolder, panelStrip } from "../panels/panels.ts";
import { deleteBookmark, deleteStack } from "../rows/deletion.ts";
import { placeRow } from "../rows/folder-rows.ts";
import { titleOf } from "../rows/row.ts";
import { EdgeScroll } from "./edge-scroll.ts";
import { canMoveInto, HeldRow } from "./held-row.ts";
import { playFolderSwell } from "./motion/folder-swell.ts";
import { type DropTarget, layDown, moveDroppedRow, moveFor } from "./move-dropped-row.ts";
import { isOnItsWay, showMove } from "./moved-rows.ts";
import { RemovalWatch } from "./removal-watch.ts";
import { attachTouchDrag } from "./touch-drag.ts";

/** So far a hand trembles in a click, in pixels, and so soon after the press it can mean nothing else, in milliseconds. */
const TREMBLING = 4;
const CLICK_TIME = 50;

const CHANGES_PLACES: ReadonlySet<unknown> = new Set(["add", "move", "remove"]);

let active: RowDrag | undefined;

/** A row is pressed. It may become a drag; what it doesn't want of the press stays the browser's. */
export function startRowDrag(press: MouseEvent, row: HTMLElement): void {
  const isByFinger = press.bookmarkTouchDrag === true;
  if (press.button || !canEditItems() || isPublicPage() || row.matches(".editMode")) return;
  if (row.matches(".multiSelect")) {
    // It goes with the others: the browser's own drag tells their menu. Only links have one by themselves.
    row.draggable = !isByFinger;
    return;
  }
  // Where fingers drag, the mouse takes a row in two steps.
  if (AppState.touch && !isByFinger && !row.matches(".focus")) return;
  const isFree = !row.matches(".webfeed") && !account.draggedStackId;
  // A finger that takes nothing goes on scrolling.
  if (isByFinger && !isFree) return;
  press.preventDefault();
  // With its default, the press has lost this too, and a field that is left has something to save.
  row.focus({ preventScroll: true });
  if (isFree) active = new RowDrag(press, row);
}

/** Ends the drag without a trace. */
export function cancelActiveDrag(): void {
  active?.cancel();
}

/** Hears of changes before they are made: a drag through what is changing ends. */
export function forwardSyncEventToDrag(event: SyncEvent): void {
  active?.forSync(event);
}

class RowDrag {
  readonly #row: HTMLElement;
  readonly #id: number;
  readonly #sourceId: number;
  readonly #hash = account.hash;
  readonly #press: MouseEvent;
  readonly #partner = listHooks.dragPartner;
  readonly #scroll = new EdgeScroll();
  /** Ends with the hand's part. */
  readonly #released = new AbortController();
  #pointer: MouseEvent;
  #held: HeldRow | undefined;
  #removal: RemovalWatch | undefined;
  #isFollowing = false;

  constructor(press: MouseEvent, row: HTMLElement) {
    this.#row = row;
    this.#press = this.#pointer = press;
    this.#id = Number(row.getAttribute("stack_id"));
    this.#sourceId = Number(row.getAttribute("parent_id"));
    account.draggedStackId = this.#id;
    this.#listen();
    this.#partner?.start(row, press);
  }

  /** The row goes back. */
  cancel(): void {
    if (active !== this) return;
    if (!this.#released.signal.aborted) this.#partner?.cancel();
    this.#end();
  }

  forSync({ event_action, key, parent_id, stack_id, value }: SyncEvent): void {
    if (!this.#held || !CHANGES_PLACES.has(event_action)) return;
    const folders = [this.#sourceId, ...(this.#held.isNowhere ? [] : [this.#held.target.folderId])];
    const changed = [Number(parent_id), key === "parent_id" ? Number(value) : Number.NaN];
    const isTouched = folders.some((id) => changed.includes(id));
    if (isTouched || [this.#id, ...folders].some((id) => liesIn(id, Number(stack_id)))) this.cancel();
  }

  #listen(): void {
    const { signal } = this.#released;
    const cancel = () => this.cancel();
    window.addEventListener("mousemove", (event) => void this.#move(event), { signal });
    window.addEventListener("mouseup", (event) => void this.#drop(event), { signal });
    window.addEventListener("bookmarkdragcancel", cancel, { signal });
    window.addEventListener("blur", ({ target }) => target === window && cancel(), { signal });
    document.addEventListener("visibilitychange", () => document.hidden && cancel(), { signal });
    window.addEventListener("mouseout", ({ relatedTarget }) => relatedTarget || this.#removal?.leaveWindow(), {
      signal,
    });
    // Rows pass below a pointer that rests.
    window.addEventListener("dovenix-viewport-scroll", () => this.#held && void this.#follow(), { signal });
    // With a row in the hand, keys mean nothing to the lists. Some change what letting go does.
    const followKey = (event: KeyboardEvent) => {
      if (!this.#held) return;
      if (event.type === "keydown" && !event.ctrlKey && !event.metaKey) event.preventDefault();
      if (event.key !== "Escape") {
        this.#removal?.refresh(event);
        // A place may take it now, or refuse it, and what is held says so.
        this.#seek();
        this.#removal?.refresh();
      } else if (event.type === "keydown") {
        event.stopImmediatePropagation();
        cancel();
      }
    };
    for (const type of ["keydown", "keyup"] as const) {
      window.addEventListener(type, followKey, { signal, capture: true });
    }
  }

  async #move(event: MouseEvent): Promise<void> {
    const isByFinger = event.bookmarkTouchDrag === true;
    event.preventDefault();
    // The button was released where nobody has told us.
    if (!isByFinger && !(event.buttons & 1)) {
      this.cancel();
      return;
    }
    this.#pointer = event;
    if (!this.#held) {
      const { clientX, clientY, timeStamp } = this.#press;
      const way = Math.hypot(event.clientX - clientX, event.clientY - clientY);
      if (!isByFinger && (way < TREMBLING || event.timeStamp - timeStamp < CLICK_TIME)) return;
      this.#pickUp();
      // With the frame after this one: a long list is laid out then.
      requestAnimationFrame(() => requestAnimationFrame(() => this.#leaveList()));
    }
    this.#removal?.record(event);
    await this.#follow();
  }

  #leaveList(): void {
    if (this.#released.signal.aborted) return;
    this.#held?.leaveList();
    void this.#follow();
  }

  #pickUp(): void {
    const partner = this.#partner;
    const held = new HeldRow(this.#row, this.#record(), partner);
    this.#held = held;
    this.#removal = new RemovalWatch(this.#row, held.marker, partner, () => this.#record() !== undefined);
    // Wheels turn over the cover.
    held.cover.addEventListener("wheel", ({ deltaX, deltaY }) => {
      const { scrollPort } = panelStrip();
      scrollPort.scrollTo({ left: scrollPort.scrollLeft + deltaX, top: scrollPort.scrollTop + deltaY });
    });
  }

  /** Shows what letting go would mean at the pointer's place. */
  async #follow(): Promise<void> {
    if (this.#isFollowing) return;
    this.#isFollowing = true;
    const partner = this.#partner;
    try {
      if (partner) await partner.drag(this.#pointer);
      if (this.#released.signal.aborted || !this.#held) return;
      this.#scroll.follow(this.#pointer.clientX, this.#pointer.clientY);
      this.#seek();
      this.#removal?.refresh(this.#pointer);
    } catch (error) {
      this.cancel();
      reportCaughtError(error);
    } finally {
      this.#isFollowing = false;
    }
  }

  #seek(): void {
    const partner = this.#partner;
    const isOnPartner = Boolean(partner?.dragFromPartner);
    const { isOverList, isOverPlace } = this.#held!.follow(this.#pointer.clientX, this.#pointer.clientY, isOnPartner);
    partner?.setDropPreviewTarget?.(!partner.isDragOverSidebar && isOverList, !isOnPartner && isOverPlace);
  }

  async #drop(release: MouseEvent): Promise<void> {
    try {
      await this.#decide(release);
    } catch (error) {
      this.cancel();
      reportCaughtError(error);
    }
  }

  async #decide(release: MouseEvent): Promise<void> {
    const held = this.#held;
    const partner = this.#partner;
    // The quick bar takes also what is held at its top, beside the header.
    if (!held || (account.topMenuOpen && !partner?.dragFromPartner)) {
      this.cancel();
      return;
    }
    partner?.beforeDrop?.(release);
    const isTaken = Boolean(partner?.dragFromPartner && !partner.pointerOverPartner);
    if (isTaken) await partner!.drag(release);
    const record = this.#record();
    if (active !== this || (!record && !partner?.pointerOverPartner)) {
      this.cancel();
      return;
    }
    if (record && this.#removal?.takes(release)) {
      partner?.finishDropPreview?.(held.preview, { dropped: true, managerRemoval: true });
      this.cancel();
      if (record.is_url === FOLDER) deleteStack(record);
      else deleteBookmark(record);
      return;
    }

    this.#release();
    partner?.finishDropPreview?.(held.preview, { dropped: true });
    held.letGo();
    if (partner?.pointerOverPartner) partner.drop(undefined, release);
    else partner?.releaseDraggedItem?.(record!, isTaken ? release : undefined);
    if (isTaken || partner?.pointerOverPartner || held.isNowhere) {
      this.#end();
      if (isTaken) partner?.completePartnerDrop?.(record!);
      return;
    }
    await this.#moveTo(held.target, record!, playFolderSwell(held.folder, release));
  }

  async #moveTo(target: DropTarget, record: StackRecord, swell: (() => unknown) | undefined): Promise<void> {
    const isAsked = Number(account.settings.config?.["moveConfirmation"]) === 1;
    const isWanted = !isAsked || (await askForMove(record, target.folderId));
    // Others may have changed it in the meantime.
    if (!isWanted || this.#record() !== record || !canMoveInto(record, target.folderId)) {
      this.cancel();
      return;
    }
    this.#partner?.endDragAccess?.();
    const row = this.#row;
    const move = moveFor(row, record, target);
    const shown = move && showMove([record], move);
    this.#end(move && (() => layDown(row, record, target)));
    if (shown) await moveDroppedRow(move, shown, swell);
  }

  /** The hand has let go. */
  #release(): void {
    this.#released.abort();
    this.#scroll.stop();
    this.#removal?.stop();
  }

  #end(layRowDown?: () => void): void {
    const isDropped = this.#released.signal.aborted;
    this.#release();
    this.#partner?.resetDrag?.();
    active = undefined;
    account.draggedStackId = null;
    const row = this.#row;
    if (!this.#held) return;
    const { nextElementSibling, previousElementSibling } = row;
    if (!isDropped) this.#partner?.finishDropPreview?.(this.#held.preview);
    this.#held.end(layRowDown);
    if (!layRowDown) this.#bringBack();
    // It has lost the focus with its place. Once the list is laid out, that costs nothing.
    requestAnimationFrame(() => {
      setTimeout(() => {
        if (document.activeElement !== document.body) return;
        // Where its folder isn't open, the keyboard goes on beside the place that it has left.
        const places = row.isConnected ? [row] : [nextElementSibling, previousElementSibling];
        const heir = places.find((place): place is HTMLElement => place?.matches(".menuItem") === true);
        heir?.focus({ preventScroll: true });
      });
    });
  }

  /** A list that was built anew meanwhile has left the row out. */
  #bringBack(): void {
    const record = this.#record();
    const panel = record && panelOfFolder(record.parent_id);
    if (panel && !this.#row.isConnected) placeRow(this.#row, panel, record);
  }

  /** The item, as long as it lies where it was picked up, or an earlier move is still to bring it there. */
  #record(): StackRecord | undefined {
    if (account.unloading || account.hash !== this.#hash) return undefined;
    const found = locateStackItem(account.stack, this.#id, this.#sourceId);
    return found?.parentId === this.#sourceId || isOnItsWay(this.#id) ? found?.item : undefined;
  }
}

/** Whether an item is another one, or lies anywhere below it. */
function liesIn(id: number, otherId: number): boolean {
  const seen = new Set<number>();
  for (let each: number | undefined = id; each && each > 0 && !seen.has(each); ) {
    if (each === otherId) return true;
    seen.add(each);
    each = locateStackItem(account.stack, each)?.parentId;
  }
  return false;
}

function askForMove(record: StackRecord, folderId: number): Promise<boolean> {
  const folder = locateStackItem(account.stack, folderId)?.item;
  const text = lang("[[“{item}” goes to “{folder}”, where you have dropped it. =lstmv1]]")
    .replace("{item}", () => titleOf(record))
    .replace("{folder}", () => (folder ? titleOf(folder) : lang("[[Home =d6a10b]]")));
  return new Promise((resolve) => {
    q("body").prompt(text, {
      title: lang("[[Move selected items? =s0ge30]]"),
      buttons: [
        [lang("[[Cancel =b4995d]]"), () => resolve(false), "close", "cancel", "dark"],
        [lang("[[Move =lstmv2]]"), () => resolve(true), "close", "submit", "focus"],
      ],
    });
  });
}

let installed = false;

/** Lets rows be dragged, for the life of the page. */
export function installRowDrag(): void {
  if (installed) return;
  installed = true;
  Object.assign(account, { cancelActiveDrag, forwardSyncEventToDrag } satisfies Partial<typeof account>);
  account.setUnloading(() => {
    cancelActiveDrag();
    listHooks.dragPartner?.destroy();
  });
  const rowAt = ({ target }: Event) =>
    target instanceof Element ? target.closest<HTMLElement>("#menuStack .menuItem") : null;
  document.addEventListener("mousedown", (event) => {
    const row = rowAt(event);
    if (row && !event.defaultPrevented) startRowDrag(event, row);
  });
  // A row learns what fingers do when the first one touches it: binding ten thousand takes longer than building them.
  const touched = new WeakSet<HTMLElement>();
  document.addEventListener(
    "touchstart",
    (event) => {
      const row = rowAt(event);
      if (!row || touched.has(row) || isPublicPage()) return;
      touched.add(row);
      // A folder that opens on the way may close the list that the row comes from.
      attachTouchDrag(row, { allowDetachedDrag: true });
    },
    { capture: true, passive: true },
  );
}
