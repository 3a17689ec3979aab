/**
 * `sharing`, the one holder of the share box: at most one is open, below the row of a folder that is being renamed or, for the
 * whole account, in the settings.
 */
import { isMotionReduced } from "../../core/preferences/index.ts";
import { AppState, type BookmarksState, type SharingOperations } from "../../server/state/index.ts";
import { ShareBox } from "./share-box.ts";

const state = AppState.bookmarks as BookmarksState;

/** As long as the styles let the box open and close, in milliseconds. */
const MOVE_TIME = 300;
const TOGGLED = "toggled";

interface Placed {
  box: ShareBox;
  /** What has opened it. */
  button?: HTMLElement | undefined;
  /** Keeps it below its row. */
  observer?: MutationObserver | undefined;
}

let placed: Placed | undefined;

function place(box: ShareBox, button?: HTMLElement): void {
  placed = { box, button };
  // It opens from nothing.
  box.element.getBoundingClientRect();
  box.element.classList.add("opened");
}

function markButton(button: HTMLElement | undefined, isOpen: boolean): void {
  if (!button) return;
  button.classList.toggle(TOGGLED, isOpen);
  button.ariaExpanded = String(isOpen);
}

/** Lists take their rows out and put them back when the order changes; the box goes with its own. */
function keepBelow(row: HTMLElement, box: HTMLElement): MutationObserver {
  const observer = new MutationObserver(() => {
    if (row.isConnected && row.nextElementSibling !== box) row.after(box);
  });
  observer.observe(row.parentElement!, { childList: true });
  return observer;
}

export const sharing: SharingOperations = {
  async toggle(record, row, button) {
    if (button.matches(`.${TOGGLED}`)) {
      sharing.unload();
      return;
    }
    if (!(await state.require_e2ee_turned_off!()) || !button.isConnected) return;
    sharing.trigger(record, row, button);
  },

  trigger({ nickname, stack_id }, row, button) {
    const box = new ShareBox(stack_id, nickname);
    sharing.unload(true);
    row.after(box.element);
    place(box, button);
    placed!.observer = keepBelow(row, box.element);
    markButton(button, true);
    box.element.addEventListener("keydown", (event) => {
      if (event.key !== "Escape" || event.isComposing) return;
      event.preventDefault();
      sharing.unload();
      button.focus({ preventScroll: true });
    });
    if (!box.element.matches(".accepted")) box.find(".sharePath > input").focus({ preventScroll: true });
    const show = () => {
      const behavior = isMotionReduced() ? "instant" : "smooth";
      if (box.isLive) box.element.scrollIntoView({ block: "nearest", behavior });
    };
    // Only then it has its height.
    setTimeout(show, MOVE_TIME);
  },

  async embed(container, isWanted) {
    const { hash } = state;
    if (state.layout === "public" || !(await state.require_e2ee_turned_off!())) return;
    if (state.hash !== hash || !container.isConnected || !isWanted()) return;
    sharing.unload(true);
    const box = new ShareBox(0, state.name);
    // In the settings, Tab goes round through everything. From here it would lead to what lies behind them.
    box.element.classList.remove("reset-kbd");
    container.replaceChildren(box.element);
    place(box);
  },

  unload(isAtOnce = false) {
    if (!placed) return;
    const { box, button, observer } = placed;
    placed = undefined;
    markButton(button, false);
    void box.finish();
    observer?.disconnect();
    box.element.classList.remove("opened");
    box.element.inert = true;
    if (isAtOnce) box.end();
    else setTimeout(() => box.end(), MOVE_TIME);
  },

  holds(element) {
    // Questions and notices of the box lie over it.
    return (
      placed !== undefined &&
      (placed.box.element.contains(element) ||
        element?.closest(".promptWindowBackDrop, #hard_message_backdrop") != null)
    );
  },
};
