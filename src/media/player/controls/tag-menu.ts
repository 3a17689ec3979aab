/**
 * The menu of the bar's tag button. A click tags the track with the player's tag; a long press opens the menu to choose
 * another tag or to find tagged items.
 */
import { EMOJI_TAGS } from "../../../../shared/bookmarks/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { createPopoverFrame, makeElement } from "../../../core/ui/index.ts";
import type { MediaControlsActions } from "../../types/index.ts";
import { setControlLabel } from "./control-buttons.ts";
import { makeOrderIcon } from "./control-icons.ts";
import { createEmojiSpan } from "./emoji-span.ts";
import { MenuPopover } from "./menu-popover.ts";
import { followPage, onInteractionOutside } from "./open-popover.ts";

export type TagMenuActions = Partial<Pick<MediaControlsActions, "chooseTag" | "searchTag" | "toggleTag">> &
  Pick<MediaControlsActions, "error">;

export interface TagMenu {
  readonly isOpen: boolean;
  close(focusButton?: boolean): void;
  /** Called for each click on the button. */
  tap(event: MouseEvent): unknown;
  update(tag: string | null, active: boolean, disabled?: boolean): void;
}

/** In milliseconds */
const LONG_PRESS = 450;
const WIDTH = 296;
const OPENING_KEYS = ["ArrowDown", "ArrowUp"];
const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/**
 * Shared by the menus of all bars, so that no two frames get the same id.
 */
let lastId = 0;

/**
 * Gives an empty text for a tag that isn't in the table.
 */
const emojiOf = (tag: string) => EMOJI_TAGS[tag as keyof typeof EMOJI_TAGS] ?? "";

/** Adds the menu to the tag button of a bar. */
export function createTagMenu(host: HTMLElement, button: HTMLButtonElement, actions: TagMenuActions): TagMenu {
  const popover = new MenuPopover({ width: WIDTH, centerHorizontal: true });
  let frame: HTMLElement | null = null;
  // Replaced on each opening, because an aborted controller can't be used again.
  let opened = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let current: string | null = null;
  // Set when the timer has opened the menu, so that `tap` can ignore the click that follows the
  // release of the pointer.
  let longPressed = false;

  button.classList.add("media-tag-button");
  button.ariaHasPopup = "menu";
  button.ariaExpanded = "false";
  button.setAttribute("aria-keyshortcuts", OPENING_KEYS[0]!);

  const stopTimer = () => clearTimeout(timer);
  button.addEventListener("pointerdown", ({ button: pressed, ctrlKey }) => {
    // Other buttons, and a click with Ctrl, which stands for a right click on a Mac, don't start a
    // long press.
    if (pressed !== 0 || ctrlKey) return;
    stopTimer();
    longPressed = false;
    timer = setTimeout(() => {
      longPressed = true;
      open(false);
    }, LONG_PRESS);
  });
  // Releasing early or sliding off the button cancels the long press.
  for (const type of ["pointerup", "pointercancel", "pointerleave"]) button.addEventListener(type, stopTimer);
  // A long press on a touch screen would otherwise also bring up the browser's own menu.
  button.addEventListener("contextmenu", (event) => event.preventDefault());
  button.addEventListener("keydown", (event) => {
    if (!OPENING_KEYS.includes(event.key)) return;
    event.preventDefault();
    event.stopPropagation();
    open(true);
  });

  function makeItem(role: string, className: string, choose: () => unknown): HTMLButtonElement {
    const item = makeElement("button", `app-status-check reset-kbd ${className}`.trim());
    item.type = "button";
    item.role = role;
    item.addEventListener("click", async () => {
      // Closes before the action runs, so a slow action doesn't keep the menu open. The `await`
      // inside `try` also catches rejected promises, not just errors thrown at once.
      close(true);
      try {
        await choose();
      } catch (error) {
        actions.error(error);
      }
    });
    return item;
  }

  // Does nothing if the menu is open already, there is no tag, or the button can't be used. The
  // timer may fire after such a change. The tag is fixed here for the items of this menu.
  function open(keyboard: boolean): void {
    const tag = current;
    if (frame || !tag || button.disabled || !button.isConnected) return;
    const made = createPopoverFrame(`media-tag-menu-${++lastId}`, lang("[[Tag =mctag1]]"));
    const menu = made.frame;
    frame = menu;
    menu.classList.add("app-status-menu", "media-playback-menu", "media-tag-menu");
    menu.role = "menu";
    menu.ariaOrientation = "horizontal";
    made.scroll.classList.add("app-status-menu-scroll");

    const items = Object.entries(EMOJI_TAGS).map(([key, emoji]) => {
      const item = makeItem("menuitemradio", "", () => actions.chooseTag?.(key));
      item.ariaChecked = String(key === tag);
      item.append(createEmojiSpan(emoji));
      return item;
    });
    const search = makeItem("menuitem", "media-tag-search", () => actions.searchTag?.(tag));
    search.ariaLabel = search.title = lang("[[Search bookmarks tagged $1 =mctag3]]").replace("$1", emojiOf(tag));
    search.append(makeOrderIcon("search"));
    items.push(search);
    made.scroll.append(...items);
    host.append(menu);
    popover.open(menu, button);
    button.setAttribute("aria-controls", menu.id);
    button.ariaExpanded = "true";

    opened = new AbortController();
    const { signal } = opened;
    // The button counts as inside. If a press on it closed the menu first, the click after it
    // would find no frame in `tap` and toggle the tag.
    onInteractionOutside([menu, button], signal, () => close());
    followPage(popover, signal);
    const goTo = (item: HTMLElement, options = {}) => {
      q(item).smartFocus(options);
      popover.revealOption(item);
    };
    menu.addEventListener("keydown", (event) => {
      const { key } = event;
      // Comes before the keys are checked, so that even keys the menu ignores don't reach the
      // handlers of the elements around it.
      event.stopPropagation();
      const index = items.indexOf(document.activeElement as HTMLButtonElement);
      let next: number | undefined;
      if (key === "Escape") close(true);
      else if (key === "Home") next = 0;
      else if (key === "End") next = items.length - 1;
      else if (Object.hasOwn(STEPS, key)) next = (index + STEPS[key]! + items.length) % items.length;
      else return;
      event.preventDefault();
      if (next !== undefined) goTo(items[next]!, { keyboard: true });
    });
    // Starts at the item of the current tag, or at the first one if the table doesn't contain that
    // tag.
    goTo(items.find(({ ariaChecked }) => ariaChecked === "true") ?? items[0]!, keyboard ? { keyboard } : {});
  }

  // Stops the timer even if no menu is open, so a long press that has begun can't open one after
  // an `update` that closes. Aborting ends what `open` tied to the signal, and `frame` becomes
  // null so that the next `open` may go ahead.
  function close(focusButton = false): void {
    stopTimer();
    if (!frame) return;
    opened.abort();
    // The old frame takes no more clicks or focus from here on, however long it stays in the page.
    frame.inert = true;
    frame = null;
    popover.dismiss();
    button.removeAttribute("aria-controls");
    button.ariaExpanded = "false";
    if (focusButton && button.isConnected) q(button).smartFocus();
  }

  return {
    get isOpen() {
      return frame !== null;
    },
    close,
    // A click from the keyboard has a `detail` of 0 and is never ignored. Otherwise a click
    // toggles the tag, or closes the menu if it is open.
    tap({ detail }) {
      // The click at the end of a long press
      if (longPressed && detail !== 0) {
        longPressed = false;
        return;
      }
      if (!frame) return actions.toggleTag?.();
      close(true);
    },
    // Closes the menu when the tag changes, since its checked item and its search belong to the
    // old tag. Without a tag the button is hidden and keeps its last emoji and label.
    update(tag, active, disabled = false) {
      if (disabled) close();
      button.disabled = disabled;
      if (tag !== current) {
        close();
        current = tag;
        if (tag) button.replaceChildren(createEmojiSpan(emojiOf(tag)));
      }
      button.hidden = !tag;
      if (!tag) return;
      button.ariaPressed = String(active);
      setControlLabel(button, lang("[[Tag $1 =mctag2]]").replace("$1", emojiOf(tag)));
    },
  };
}
