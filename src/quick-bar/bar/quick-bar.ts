/**
 * The quick bar: shortcuts at the left edge of the window. It appears and disappears with the pointer, unless it is
 * being used in another way. Ends with the visit of the page.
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

/**
 * How long the pointer has to stay at the edge before the bar opens, and how long it has to be away before the bar
 * closes, in milliseconds
 */
const OPEN_DELAY = 100;
const CLOSE_DELAY = 250;
/** The duration of the slide animation, after which the bar is removed from the page */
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
  /** The timer for the hovered shortcut */
  readonly hover: HoverTimer = { timer: undefined };
  isOpen = false;
  /** The user has opened the bar deliberately, so moving the pointer away doesn't close it. */
  touchBarOpen = false;
  /** Whether a finger is moving the bar */
  edgeSliding = false;
  /** Whether the bar was open when a finger started to drag. It stays like that until the drag ends. */
  dragBarOpen: boolean | undefined;
  readonly #ended = new AbortController();
  /** Resolves when the bar is open, or opening was canceled. */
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
      onRemove: (item) => this.#remove(item),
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

  /** Ends everything. Unsaved edits in the popup are still saved. */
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

  /** Updates the shortcuts from the account, when nothing is being dragged and everything is saved. */
  refresh(): void {
    if (this.#ended.signal.aborted || this.drag.$startTarget || this.saves.pendingSaves) return;
    this.items.refresh();
    const { item } = this.preview;
    if (item && !this.items.list.includes(item)) this.preview.close({ discardChanges: true });
  }

  /** Whether the header covers the page. A pinned header is always there and doesn't count. */
  get isBehindHeader(): boolean {
    return account.topMenuOpen && !document.body.classList.contains("header-pinned");
  }

  /** Resolves when the bar is open, or something has prevented that. */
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

  /** Called when the pointer has left. The bar stays open if it is being used in another way. */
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

  /** Closes the bar after a click elsewhere or a key press, whatever has kept it open. */
  dismiss({ restoreFocus = false } = {}): void {
    this.keyboard.clearKeyboardAccess(restoreFocus);
    this.touchBarOpen = false;
    this.removal.reset();
    this.preview.close();
    if (this.isOpen && !this.edgeSliding && this.dragBarOpen === undefined) this.closeNow();
    else this.close();
  }

  /** Closes the bar to show a location in the lists. */
  closeForLocation(): void {
    clearTimeout(this.hover.timer);
    this.dismiss();
  }

  /** Closes the bar immediately, even if it is being used. */
  closeNow(): void {
    this.cancelMotion();
    if (this.isOpen) this.pulseAccessHaptic();
    this.#setOpen(false);
    this.template.classList.remove("open");
    // After a click here, return the focus to where it was.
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

  /** Stops a pending opening or closing. The bar stays as it is. */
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

  /** A finger may start to drag, so cancels what the bar was about to do. */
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

  /** Vibrates if the device supports it. */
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
    const hint = makeElement("p", "quick-bar-hint floating", lang("[[Drag your everyday bookmarks here =qbhint]]"));
    template.append(scroller, hint);
  }

  #listen(signal: AbortSignal): void {
    // A native drag captures the pointer, which then seems to leave at the corner of the window.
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
    // Escape hides the overlay without reaching the page.
    const leave = () => this.dismiss();
    const unfollow = onDesktopOverlayHiding(leave);
    // The bridge refuses a call with an event as argument.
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
      // Over the open header, the user probably wants to use that instead.
      if (this.isOpen || !account.topMenuOpen) void this.open();
    } else {
      this.preview.scheduleClose();
      this.close();
    }
  }

  #finishOpening(): void {
    // Makes it slide in from outside the edge.
    void this.template.offsetWidth;
    this.template.classList.add("open");
    this.#setOpen(true);
    this.pulseAccessHaptic();
    this.drag.updateDropPreview();
    this.cancelMotion();
    if (Number(settingValue("quick_bar_opened")) !== 1)
      void saveSetting("quick_bar_opened", 1, { reportsFailure: false });
  }

  #setOpen(isOpen: boolean): void {
    this.isOpen = account.leftBarOpen = isOpen;
    // While the bar is open, typing doesn't search the lists.
    account.disableSearch = isOpen;
    this.edge.showState(isOpen);
  }

  /** Removes a shortcut from its popup. The keyboard focus moves to the next shortcut. */
  #remove(item: QuickBarItem): void {
    const place = this.items.list.indexOf(item);
    this.drag.removeShortcut(item);
    const next = this.items.list[place] ?? this.items.list.at(-1);
    if (this.keyboard.isActive) this.keyboard.moveKeyboardFocus(this.items.elementOf(next), 0);
  }

  #afterPopup(restoreFocus: boolean): void {
    this.keyboard.cancelPreview();
    clearTimeout(this.hover.timer);
    if (restoreFocus) this.touchBarOpen = this.keyboard.isActive = true;
    else if (this.#lastPointerX >= BAR_WIDTH) this.close();
  }

  #bindShortcut(element: HTMLElement, item: QuickBarItem): () => void {
    element.classList.add("captureFocus");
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

  /**
   * Shows where a shortcut comes from. Opens its web page on a double click, with a key held down, or if there is no
   * such location.
   */
  #follow(record: StackRecord, event: MouseEvent, openPopup: () => void): void {
    const { altKey, ctrlKey, detail, metaKey, shiftKey } = event;
    const link = resolveAppLink(record.value);
    const origin = link ? null : resolveQuickBarOrigin(account.stack, account.settings, record.stack_id);
    const isSecond = detail > 1;
    // The first click has already opened it.
    if (isSecond && (!origin || detail > 2)) return;
    const isDirect = !AppState.touch && (isSecond || altKey || ctrlKey || metaKey || shiftKey);
    if (origin && !isDirect) {
      this.keyboard.clearKeyboardAccess();
      void this.preview.openLocation(origin, { closeBar: false });
      return;
    }
    this.preview.close();
    // The popup explains that the folder no longer exists.
    if (link && !link.item && !link.folder) openPopup();
    else if (link && !isDirect) openInternalFolderLink(record.value, record);
    else void openAddress(record.value, record);
  }
}
