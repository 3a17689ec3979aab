/**
 * The quick bar: shortcuts at the window's left edge. It comes when the pointer does, and goes with it, unless somebody uses it in
 * another way. Whoever ends the page's visit ends it.
 */
import "../../core/ui/folder-colors.css";
import "./quick-bar.css";
import { resolveQuickBarOrigin, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { onDesktopOverlayHiding } from "../../desktop/index.ts";
import { listHooks, openAddress, openInternalFolderLink, returnFocus, startRowDrag } from "../../lists/index.ts";
import { AppState, account, resolveAppLink, saveSetting, settingValue } from "../../server/state/index.ts";
import { ShortcutPopup } from "../shortcut-popup/shortcut-popup.ts";
import { BAR_WIDTH, BarDrag, type DraggedBar } from "./bar-drag.ts";
import { BarItems, type QuickBarItem } from "./bar-items.ts";
import { EdgeAccess } from "./edge-access.ts";
import { KeyboardAccess } from "./keyboard-access.ts";
import { OutsidePresses } from "./outside-presses.ts";
import { RemovalMode } from "./removal-mode.ts";
import { SaveQueue } from "./save-queue.ts";
import { bindShortcutPointer, type HoverTimer } from "./shortcut-pointer.ts";

/** The pointer rests at the edge for so long before the bar comes, and is away for so long before it goes, in milliseconds. */
const OPEN_DELAY = 100;
const CLOSE_DELAY = 250;
/** Then it slides, and leaves the page. */
const SLIDE_TIME = 500;

export class QuickBar implements DraggedBar {
  readonly template = makeElement("nav", "floating");
  readonly items: BarItems;
  readonly saves: SaveQueue;
  readonly drag: BarDrag;
  readonly preview: ShortcutPopup;
  readonly keyboard: KeyboardAccess;
  readonly removal: RemovalMode;
  readonly edge: EdgeAccess;
  readonly presses: OutsidePresses;
  /** Of the shortcut on which the pointer rests. */
  readonly hover: HoverTimer = { timer: undefined };
  isOpen = false;
  /** Somebody has opened it on purpose: the pointer alone doesn't close it. */
  touchBarOpen = false;
  /** A finger moves it. */
  edgeSliding = false;
  /** Whether it was open when a finger began to drag: it stays like that until the drag ends. */
  dragBarOpen: boolean | undefined;
  readonly #ended = new AbortController();
  /** Waits until the bar is open, or until that isn't wanted any more. */
  #opening: { promise: Promise<void>; resolve(): void } | undefined;
  #openTimer: ReturnType<typeof setTimeout> | undefined;
  #closeTimer: ReturnType<typeof setTimeout> | undefined;
  #lastPointerX = 0;

  constructor(visit: AbortSignal) {
    const { signal } = this.#ended;
    this.saves = new SaveQueue(signal, () => this.refresh());
    this.drag = new BarDrag(this);
    this.removal = new RemovalMode(this, signal);
    this.items = new BarItems({
      bind: (element, item) => this.#bindShortcut(element, item),
      isHeld: (element) => element === this.drag.$startTarget,
      onRender: () => {
        this.removal.renderRemovalButtons();
        this.preview.refreshFolderIcon();
      },
    });
    this.keyboard = new KeyboardAccess(this);
    this.preview = new ShortcutPopup({
      onRemove: (item) => this.drag.removeShortcut(item),
      onNavigate: (anchor, direction) => this.keyboard.moveKeyboardFocus(anchor, direction),
      onOpenLocation: () => this.closeForLocation(),
      onIconChange: () => this.refresh(),
      onClose: ({ restoreFocus }) => this.#afterPopup(restoreFocus),
    });
    this.#build();
    this.edge = new EdgeAccess(this, signal);
    this.presses = new OutsidePresses(this, signal);
    this.refresh();
    this.#listen(signal);
    visit.addEventListener("abort", () => this.destroy(), { signal });
  }

  /** Ends everything. Edits in the popup are still saved. */
  destroy(): void {
    if (this.#ended.signal.aborted) return;
    this.releaseTouchDragHold();
    this.keyboard.clearKeyboardAccess();
    this.preview.close();
    this.drag.destroy();
    this.#ended.abort();
    clearTimeout(this.hover.timer);
    this.cancelMotion();
    this.items.destroy();
    this.template.remove();
    this.#setOpen(false);
  }

  /** Takes over the account's shortcuts, once nobody holds one and everything is saved. */
  refresh(): void {
    if (this.#ended.signal.aborted || this.drag.$startTarget || this.saves.pendingSaves) return;
    this.items.refresh();
    const { item } = this.preview;
    if (item && !this.items.list.includes(item)) this.preview.close({ discardChanges: true });
  }

  /** The header has come over the page. One that is pinned is always there, and in nobody's way. */
  get isBehindHeader(): boolean {
    return account.topMenuOpen && !document.body.classList.contains("header-pinned");
  }

  /** Resolves when the bar is open, or something else has come in between. */
  async open({ immediate = false } = {}): Promise<void> {
    const isRefused = this.edgeSliding || this.dragBarOpen === false || this.isBehindHeader || account.settingsOpen;
    if (isRefused || this.#ended.signal.aborted) return;
    if (this.#opening) return this.#opening.promise;
    clearTimeout(this.#closeTimer);
    this.#closeTimer = undefined;
    if (this.isOpen) return;
    let resolve = () => {};
    const promise = new Promise<void>((settle) => {
      resolve = settle;
    });
    this.#opening = { promise, resolve };
    this.mount();
    if (immediate) this.#finishOpening();
    else this.#openTimer = setTimeout(() => this.#finishOpening(), OPEN_DELAY);
    return promise;
  }

  /** The pointer is elsewhere. Whoever uses the bar in another way keeps it open. */
  close(): void {
    const isKept = this.edgeSliding || this.dragBarOpen !== undefined || this.touchBarOpen;
    if (isKept || this.removal.isOn || this.preview.isOpen || this.keyboard.isActive) return;
    if (this.#opening) {
      this.cancelMotion();
      this.unmount();
    }
    if (!this.isOpen || this.#closeTimer || this.isBehindHeader) return;
    this.#closeTimer = setTimeout(() => this.closeNow(), CLOSE_DELAY);
  }

  /** Somebody has left the bar by a press elsewhere or a key, whatever has kept it open. */
  dismiss({ restoreFocus = false } = {}): void {
    this.keyboard.clearKeyboardAccess(restoreFocus);
    this.touchBarOpen = false;
    this.removal.reset();
    this.preview.close();
    if (this.isOpen && !this.edgeSliding && this.dragBarOpen === undefined) this.closeNow();
    else this.close();
  }

  /** The bar makes way for a place in the lists. */
  closeForLocation(): void {
    clearTimeout(this.hover.timer);
    this.dismiss();
  }

  /** Slides out at once, whoever uses it. */
  closeNow(): void {
    this.cancelMotion();
    if (this.isOpen) this.pulseAccessHaptic();
    this.#setOpen(false);
    this.template.classList.remove("open");
    // Whoever has clicked here goes on where they were.
    const hasFocus = this.template.contains(document.activeElement);
    if (hasFocus) returnFocus(document.querySelector<HTMLElement>("#menuStack .last-focus"));
    this.#closeTimer = setTimeout(() => this.unmount(), SLIDE_TIME);
  }

  mount(): void {
    if (!this.template.isConnected) document.body.append(this.template);
  }

  unmount(): void {
    this.template.remove();
  }

  /** Ends what is on its way: the bar stays as it is. */
  cancelMotion(): void {
    clearTimeout(this.#openTimer);
    clearTimeout(this.#closeTimer);
    this.#closeTimer = undefined;
    this.#opening?.resolve();
    this.#opening = undefined;
  }

  /** Opens the details of a shortcut. */
  async openShortcutDetails(stackId: number, isCurrent: () => boolean): Promise<void> {
    await this.open({ immediate: true });
    const item = this.items.list.find(({ stack_id }) => stack_id === stackId);
    const anchor = this.items.elementOf(item);
    if (isCurrent() && item && anchor?.isConnected) this.preview.open(item, anchor, { sticky: true, focus: true });
  }

  endAccess(): void {
    this.keyboard.clearKeyboardAccess();
    clearTimeout(this.hover.timer);
    this.preview.close();
  }

  /** A finger may begin to drag. What the bar was about to do doesn't happen. */
  holdBarForTouchDrag(): void {
    this.presses.pendingDragPress = false;
    if (!AppState.touch || this.dragBarOpen !== undefined) return;
    this.dragBarOpen = this.isOpen;
    this.cancelMotion();
    if (!this.isOpen) this.unmount();
  }

  releaseTouchDragHold(): void {
    this.dragBarOpen = undefined;
    this.presses.pendingDragPress = false;
  }

  /** Has the device answer, where it can. */
  pulseAccessHaptic(): void {
    window.dispatchEvent(new CustomEvent("dovenix-interface-haptic", { detail: { pattern: "double" } }));
  }

  #build(): void {
    const { items, removal, template } = this;
    template.id = "leftBar";
    template.ariaLabel = lang("[[Quick bar =qbname]]");
    template.tabIndex = -1;
    const scroller = makeElement("div", "quick-bar-scroll");
    scroller.append(items.container, removal.layer);
    const hint = makeElement("p", "quick-bar-hint floating", lang("[[Drag what you open every day here =qbhint]]"));
    template.append(scroller, hint);
  }

  #listen(signal: AbortSignal): void {
    // What the browser drags itself takes the pointer away, and has it leave at the window's corner.
    let isTaken = false;
    const take = () => {
      isTaken = true;
    };
    window.addEventListener("pointercancel", take, { signal });
    const followPointer = (event: PointerEvent) => {
      if (event.type === "pointermove") isTaken = false;
      if (!isTaken) this.handleHover(event);
    };
    window.addEventListener("pointermove", followPointer, { signal });
    document.documentElement.addEventListener("pointerleave", followPointer, { signal });
    // Escape hides the overlay, and the page never hears of that key.
    const leave = () => this.dismiss();
    const unfollow = onDesktopOverlayHiding(leave);
    // The bridge takes no event.
    signal.addEventListener("abort", () => unfollow());
    document.addEventListener("visibilitychange", () => document.hidden && leave(), { signal });

    account.refreshLeftBar = () => this.refresh();
    const hooks = {
      dragPartner: this.drag,
      handleQuickBarKey: (event: KeyboardEvent) => this.keyboard.handleQuickBarKey(event),
      openShortcut: (stackId: number, isCurrent: () => boolean) => this.openShortcutDetails(stackId, isCurrent),
    };
    Object.assign(listHooks, hooks);
    signal.addEventListener("abort", () => {
      if (listHooks.dragPartner !== this.drag) return;
      account.refreshLeftBar = undefined;
      for (const name of Object.keys(hooks) as (keyof typeof hooks)[]) delete listHooks[name];
    });
  }

  handleHover({ clientX, pointerType, target }: PointerEvent): void {
    if (pointerType === "touch" || this.edgeSliding) return;
    this.#lastPointerX = clientX;
    if (AppState.touch && this.dragBarOpen !== undefined) return;
    if (clientX < BAR_WIDTH || (target instanceof Element && this.preview.contains(target))) {
      // On the header people are on their way to what stands there.
      if (this.isOpen || !account.topMenuOpen) void this.open();
    } else {
      this.preview.scheduleClose();
      this.close();
    }
  }

  #finishOpening(): void {
    // It slides in from its place beyond the edge.
    void this.template.offsetWidth;
    this.template.classList.add("open");
    this.#setOpen(true);
    this.pulseAccessHaptic();
    this.drag.updateDropPreview();
    this.cancelMotion();
    if (Number(settingValue("quick_bar_opened")) !== 1) void saveSetting("quick_bar_opened", 1, { tells: false });
  }

  #setOpen(isOpen: boolean): void {
    this.isOpen = account.leftBarOpen = isOpen;
    // What is typed means the bar.
    account.disableSearch = isOpen;
    this.edge.showState(isOpen);
  }

  #afterPopup(restoreFocus: boolean): void {
    this.keyboard.cancelPreview();
    clearTimeout(this.hover.timer);
    if (restoreFocus) this.touchBarOpen = this.keyboard.isActive = true;
    else if (this.#lastPointerX >= BAR_WIDTH) this.close();
  }

  #bindShortcut(element: HTMLElement, item: QuickBarItem): () => void {
    element.classList.add("captureFocus");
    element.draggable = false;
    element.setAttribute("rel", "nofollow noreferrer noopener");
    element.addEventListener("click", (event) => {
      event.preventDefault();
      if (item.stack && !item.pending)
        this.#follow(item.stack, event, () => this.preview.open(item, element, { sticky: true }));
    });
    element.addEventListener("mousedown", (event) => {
      if (this.removal.isOn || item.pending) event.preventDefault();
      else startRowDrag(event, element);
    });
    return bindShortcutPointer(this, element, item);
  }

  /** Shows where a shortcut comes from. A double click, or one with a key held, opens its page; so does any where there is no such place. */
  #follow(record: StackRecord, event: MouseEvent, openPopup: () => void): void {
    const { altKey, ctrlKey, detail, metaKey, shiftKey } = event;
    const link = resolveAppLink(record.value);
    const origin = link ? null : resolveQuickBarOrigin(account.stack, account.settings, record.stack_id);
    const isSecond = detail > 1;
    // The first click has opened it.
    if (isSecond && (!origin || detail > 2)) return;
    const isDirect = !AppState.touch && (isSecond || altKey || ctrlKey || metaKey || shiftKey);
    if (origin && !isDirect) {
      this.keyboard.clearKeyboardAccess();
      void this.preview.openLocation(origin, { closeBar: false });
      return;
    }
    this.preview.close();
    // The popup says that the folder is gone.
    if (link && !link.item && !link.folder) openPopup();
    else if (link && !isDirect) openInternalFolderLink(record.value, record);
    else void openAddress(record.value, record);
  }
}
