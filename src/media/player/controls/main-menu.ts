/**
 * The menu of the play order, and its button in the bar. Each choice calls one of the bar's actions; the menu shows the
 * result with the next state.
 */
import { takesText } from "../../../core/focus/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { createPopoverFrame } from "../../../core/ui/index.ts";
import type { MediaControlsActions, PlaybackModeChoice, ProviderChoice } from "../../types/index.ts";
import { setControlLabel } from "./control-buttons.ts";
import { makeOrderIcon } from "./control-icons.ts";
import { ScrollingMenuPopover } from "./menu-popover.ts";
import type { MenuView } from "./menu-view.ts";
import { followPage, onInteractionOutside } from "./open-popover.ts";
import { buildOrderView } from "./order-view.ts";
import { isSingle, orderIcon, orderSummary, type PlayOrder } from "./play-order.ts";
import { buildProviderView } from "./provider-view.ts";

export interface MainMenuOptions {
  actions: Partial<Pick<MediaControlsActions, "loop" | "pinFolder" | "playbackFolders" | "searchOption">>;
  isEmpty: boolean;
  setMode(mode: PlaybackModeChoice): unknown;
  choices(): readonly ProviderChoice[];
  selectProviders(filter: readonly string[]): unknown;
}

export interface MainMenu {
  toggle(keyboard?: boolean): void;
  update(order: Partial<PlayOrder>): void;
  close(focusButton?: boolean): void;
}

const ORDER_WIDTH = 298;
const PICKER_WIDTH = 460;
const PROVIDER_WIDTH = 320;

const STEPS: Readonly<Record<string, number>> = {
  ArrowDown: 1,
  ArrowRight: 1,
  ArrowUp: -1,
  ArrowLeft: -1,
  Tab: 1,
  Home: 0,
  End: 0,
};
const SIDEWAYS = ["ArrowLeft", "ArrowRight"];
/** These keys leave a field, all others move its caret. */
const LEAVES_FIELD = ["ArrowDown", "ArrowUp", "Tab"];
/** The folder tree handles its own keys. */
const OWN_KEYS = ".media-order-picker-body";
/** The event when the user leaves the page, which closes the menu */
const LEAVES_PAGE = "dovenix-before-route-change";

let lastId = 0;

/** Adds the menu to the play order's button. It is inserted into `host` while it is open. */
export function createMainMenu(host: HTMLElement, button: HTMLButtonElement, options: MainMenuOptions): MainMenu {
  const { actions, isEmpty } = options;
  const popover = new ScrollingMenuPopover({ width: ORDER_WIDTH });
  let order: PlayOrder = { folderPin: null, loop: false, playbackMode: "off", providers: [], searchPlayback: null };
  let opened = new AbortController();
  let frame: HTMLElement | null = null;
  let view: MenuView | null = null;
  let isProviders = false;
  let summary = "";
  button.ariaHasPopup = "dialog";
  button.ariaExpanded = "false";

  const reposition = () => popover.queuePosition();

  function buildView(id: string, body: HTMLElement, providers: boolean): MenuView {
    const choices = options.choices();
    if (providers) {
      return buildProviderView(body, {
        id,
        choices,
        filter: () => order.providers,
        select: options.selectProviders,
        goBack: (keyboard) => open(keyboard, false, true),
        onResize: reposition,
      });
    }
    return buildOrderView(body, {
      actions,
      choices,
      isEmpty,
      order: () => order,
      setMode: options.setMode,
      openProviders: (keyboard) => open(keyboard, true),
      resize(isPicking) {
        popover.width = isPicking ? PICKER_WIDTH : ORDER_WIDTH;
        reposition();
      },
      onResize: reposition,
    });
  }

  const goTo = (item: HTMLElement, keyboard: boolean) => {
    q(item).smartFocus({ preventScroll: true, ...(keyboard ? { keyboard } : {}) });
    item.scrollIntoView({ block: "nearest" });
  };

  function open(keyboard: boolean, providers = false, isReturn = false): void {
    close();
    if (button.disabled || !button.isConnected) return;
    popover.width = providers ? PROVIDER_WIDTH : ORDER_WIDTH;
    const id = `media-playback-menu-${++lastId}`;
    const label = providers ? lang("[[Players =mcprov1]]") : (button.ariaLabel ?? "");
    const made = createPopoverFrame(id, label, "app-status-menu media-playback-menu");
    made.frame.role = providers ? "menu" : "dialog";
    made.frame.classList.toggle("media-provider-menu", providers);
    made.scroll.classList.add("app-status-menu-scroll");
    host.append(made.frame);
    frame = made.frame;
    isProviders = providers;
    const shown = buildView(id, made.scroll, providers);
    view = shown;
    shown.refresh();
    popover.open(made.frame, button);
    button.ariaExpanded = "true";
    button.setAttribute("aria-controls", id);
    button.classList.add("selected");

    opened = new AbortController();
    const { signal } = opened;
    onInteractionOutside([made.frame, button], signal, () => close());
    followPage(popover, signal);
    window.addEventListener(LEAVES_PAGE, () => close(), { signal });
    made.frame.addEventListener("keydown", (event) => followKey(event, shown), { signal });
    goTo(shown.firstFocus(keyboard, isReturn), keyboard);
  }

  function followKey(event: KeyboardEvent, shown: MenuView): void {
    const { altKey, ctrlKey, defaultPrevented, isComposing, key, metaKey, shiftKey, target } = event;
    event.stopPropagation();
    if (defaultPrevented || isComposing) return;
    const focused = target instanceof Element ? target : null;
    if (key === "Escape") {
      event.preventDefault();
      if (shown.escape() === false) close(true);
      return;
    }
    if (altKey || ctrlKey || metaKey || focused?.closest(OWN_KEYS) || !Object.hasOwn(STEPS, key)) return;
    if (takesText(focused ?? undefined) && !LEAVES_FIELD.includes(key)) return;
    if (key === "Tab" && shown.leavesTab?.()) return;
    const jump = SIDEWAYS.includes(key) ? shown.jump?.(focused) : undefined;
    const items = shown.items.filter((item) => item.checkVisibility() && !item.matches(":disabled"));
    const step = key === "Tab" && shiftKey ? -1 : STEPS[key]!;
    const index = items.indexOf(focused as HTMLElement);
    const from = index < 0 && step < 0 ? 0 : index;
    const next = key === "Home" ? 0 : key === "End" ? items.length - 1 : (from + step + items.length) % items.length;
    const item = jump ?? items[next];
    event.preventDefault();
    if (item) goTo(item, true);
  }

  function close(focusButton = false): void {
    if (!frame) return;
    const { close: closeView, removed } = view!;
    opened.abort();
    frame.inert = true;
    frame = view = null;
    closeView?.();
    popover.dismiss(removed);
    button.ariaExpanded = "false";
    button.classList.remove("selected");
    button.removeAttribute("aria-controls");
    if (focusButton && button.isConnected) q(button).smartFocus();
  }

  function showSummary(): void {
    const next = orderSummary(order);
    if (next === summary) return;
    summary = next;
    setControlLabel(button, next);
    button.dataset["icon"] = order.searchPlayback ? "search" : `order-${order.playbackMode}`;
    button.replaceChildren(makeOrderIcon(orderIcon(order)));
    if (frame && !isProviders) frame.ariaLabel = next;
  }

  return {
    toggle(keyboard = false) {
      if (frame) close(true);
      else open(keyboard);
    },
    update(changes) {
      order = { ...order, ...changes };
      if (!Array.isArray(order.providers)) order.providers = [];
      showSummary();
      if (button.disabled) close();
      else if (isProviders && frame && !isEmpty && isSingle(order)) open(true);
      else view?.refresh();
    },
    close,
  };
}
