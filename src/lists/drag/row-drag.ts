/**
 * Drags a row: from the press, through lists that make room for it, to the drop or a cancellation that changes nothing.
 * There is only one drag at a time. Items of a drag partner use the same code: the partner calls `startRowDrag` itself.
 */
import { FOLDER, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { SyncEvent } from "../../../shared/protocol/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState, account, canEditItems, isOn, isPublicPage, settingValue } from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { panelOfFolder, panelStrip } from "../panels/panels.ts";
import { deleteBookmark, deleteStack } from "../rows/deletion.ts";
import { placeRow } from "../rows/folder-rows.ts";
import { titleOf } from "../rows/row.ts";
import { EdgeScroll } from "./edge-scroll.ts";
import { canMoveInto, HeldRow } from "./held-row.ts";
import { ignoreRelease } from "./ignore-release.ts";
import { playFolderSwell } from "./motion/folder-swell.ts";
import { type DropTarget, moveDroppedRow, moveFor, placeDroppedRow } from "./move-dropped-row.ts";
import { isMovePending, showMove } from "./moved-rows.ts";
import { RemovalWatch } from "./removal-watch.ts";
import { attachTouchDrag } from "./touch-drag.ts";

/** How far the pointer may move during a click, in pixels */
const TREMBLING = 4;
/** The same for a quick click, which would otherwise drop a row into the folder beside it */
const SLIPPING = 14;
/** How long a quick click takes, in milliseconds */
const QUICK_CLICK = 250;
/** This soon after the press, every movement still belongs to the click, in milliseconds. */
const CLICK_TIME = 50;

const CHANGES_PLACES: ReadonlySet<unknown> = new Set(["add", "move", "remove"]);

let active: RowDrag | undefined;

/** Call this when a row is pressed, which may become a drag. Presses that it doesn't need are left to the browser. */
export function startRowDrag(press: MouseEvent, row: HTMLElement): void {
  const isByFinger = press.bookmarkTouchDrag === true;
  if (press.button || !canEditItems() || isPublicPage() || row.matches(".editMode")) return;
  if (row.matches(".multiSelect")) {
    // Only links can be dragged by themselves. For several selected rows, the browser's own drag informs their menu.
    row.draggable = !isByFinger;
    return;
  }
  // On devices with a touch screen, the mouse has to focus a row before dragging it.
  if (AppState.touch && !isByFinger && !row.matches(".focus")) return;
  // Without a cursor, the account is still loading, and will arrive with the old place.
  const isFree = !row.matches(".webfeed") && !account.draggedStackId && account.sync !== undefined;
  // If nothing can be dragged, the finger should still scroll.
  if (isByFinger && !isFree) return;
  press.preventDefault();
  // `preventDefault` has also kept the press from moving the focus, and a field that loses the focus has to save its
  // text.
  row.focus({ preventScroll: true });
  if (isFree) active = new RowDrag(press, row);
}

/** Cancels the drag without changing anything. */
export function cancelActiveDrag(): void {
  active?.cancel();
}

/** Called before changes are applied. Ends the drag if they affect a list or folder that it involves. */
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
  /** Aborts when the row is released. */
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

  /** Returns the row to its place. */
  cancel(): void {
    if (active !== this) return;
    if (!this.#released.signal.aborted) {
      this.#partner?.cancel();
      if (this.#held) ignoreRelease();
    }
    this.#end();
  }

  forSync({ event_action, key, parent_id, stack_id, value }: SyncEvent): void {
    if (!this.#held || !CHANGES_PLACES.has(event_action)) return;
    const folders = [this.#sourceId, ...(this.#held.isDropRefused ? [] : [this.#held.target.folderId])];
    const changed = [Number(parent_id), key === "parent_id" ? Number(value) : Number.NaN];
    const isTouched = folders.some((id) => changed.includes(id));
    if (isTouched || [this.#id, ...folders].some((id) => isWithin(id, Number(stack_id)))) this.cancel();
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
    // When the lists scroll, other rows come under a pointer that doesn't move.
    window.addEventListener("dovenix-viewport-scroll", () => this.#held && void this.#follow(), { signal });
    // During a drag, the lists ignore keys. Some of them change what the drop does.
    const followKey = (event: KeyboardEvent) => {
      if (!this.#held) return;
      if (event.type === "keydown" && !event.ctrlKey && !event.metaKey) event.preventDefault();
      if (event.key !== "Escape") {
        this.#removal?.refresh(event);
        // With other keys held down, the place may now accept or refuse the row, and the dragged row shows this.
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
    // The button was released outside the window, without an event.
    if (!isByFinger && !(event.buttons & 1)) {
      this.cancel();
      return;
    }
    this.#pointer = event;
    if (!this.#held) {
      const { clientX, clientY, timeStamp } = this.#press;
      const way = Math.hypot(event.clientX - clientX, event.clientY - clientY);
      const time = event.timeStamp - timeStamp;
      if (!isByFinger && (time < CLICK_TIME || way < (time < QUICK_CLICK ? SLIPPING : TREMBLING))) return;
      this.#pickUp();
      // Wait for the next frame, because a long list takes that long to be laid out.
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
    // The cover would otherwise swallow wheel events.
    held.cover.addEventListener("wheel", ({ deltaX, deltaY }) => {
      const { scrollPort } = panelStrip();
      scrollPort.scrollTo({ left: scrollPort.scrollLeft + deltaX, top: scrollPort.scrollTop + deltaY });
    });
  }

  /** Shows what releasing the row at the pointer's position would do. */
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
    // The quick bar also takes what is held at its top, beside the header.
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
    held.release();
    if (partner?.pointerOverPartner) partner.drop(undefined, release);
    else partner?.releaseDraggedItem?.(record!, isTaken ? release : undefined);
    if (isTaken || partner?.pointerOverPartner || held.isDropRefused) {
      this.#end();
      if (isTaken) partner?.completePartnerDrop?.(record!);
      return;
    }
    await this.#moveTo(held.target, record!, playFolderSwell(held.folder, release));
  }

  async #moveTo(target: DropTarget, record: StackRecord, swell: (() => unknown) | undefined): Promise<void> {
    const isAsked = isOn(settingValue("moveConfirmation"));
    const isWanted = !isAsked || (await askForMove(record, target.folderId));
    // The item may have been changed by others in the meantime.
    if (!isWanted || this.#record() !== record || !canMoveInto(record, target.folderId)) {
      this.cancel();
      return;
    }
    this.#partner?.endDragAccess?.();
    const row = this.#row;
    const move = moveFor(row, record, target);
    const shown = move && showMove([record], move);
    this.#end(move && (() => placeDroppedRow(row, record, target)));
    if (shown) await moveDroppedRow(move, shown, swell);
  }

  /** Call this when the row is released. */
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
    // The row has lost the focus by moving. After the next layout, focusing it again is cheap.
    requestAnimationFrame(() => {
      setTimeout(() => {
        if (document.activeElement !== document.body) return;
        // If its new folder isn't open, the focus moves to a row beside its old place.
        const places = row.isConnected ? [row] : [nextElementSibling, previousElementSibling];
        const heir = places.find((place): place is HTMLElement => place?.matches(".menuItem") === true);
        heir?.focus({ preventScroll: true });
      });
    });
  }

  /** Adds the row again if its list was rebuilt in the meantime. */
  #bringBack(): void {
    const record = this.#record();
    const panel = record && panelOfFolder(record.parent_id);
    if (panel && !this.#row.isConnected) placeRow(this.#row, panel, record);
  }

  /** The item, if it is still in its old place, or an earlier move is about to bring it there */
  #record(): StackRecord | undefined {
    if (account.unloading || account.hash !== this.#hash) return undefined;
    const found = locateStackItem(account.stack, this.#id, this.#sourceId);
    return found?.parentId === this.#sourceId || isMovePending(this.#id) ? found?.item : undefined;
  }
}

/** Whether an item is the other one, or anywhere inside it */
function isWithin(id: number, otherId: number): boolean {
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
  const text = lang("[[“{item}” will be moved to “{folder}”. =lstmv1]]")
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

/** Makes rows draggable, for the life of the page. */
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
  // A row gets its touch listeners when it is first touched: adding them to ten thousand rows takes longer than
  // building the rows.
  const touched = new WeakSet<HTMLElement>();
  document.addEventListener(
    "touchstart",
    (event) => {
      const row = rowAt(event);
      if (!row || touched.has(row) || isPublicPage()) return;
      touched.add(row);
      // A folder that opens during the drag may close the list that the row comes from.
      attachTouchDrag(row, { allowDetachedDrag: true });
    },
    { capture: true, passive: true },
  );
}
