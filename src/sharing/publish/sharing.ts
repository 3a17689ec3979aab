/**
 * `sharing`, which manages the sharing box. At most one is open: below the row of a folder that is being renamed, or in
 * the settings for the whole account.
 */
import { isMotionReduced } from "../../core/preferences/index.ts";
import { account, type SharingOperations } from "../../server/state/index.ts";
import { ShareBox } from "./share-box.ts";

/** The duration of the opening and closing animations in the stylesheet, in milliseconds */
const MOVE_TIME = 300;
const TOGGLED = "toggled";

interface Placed {
  box: ShareBox;
  /** The button that has opened it */
  button?: HTMLElement | undefined;
  /** Keeps it below its row. */
  observer?: MutationObserver | undefined;
}

let placed: Placed | undefined;

function place(box: ShareBox, button?: HTMLElement): void {
  placed = { box, button };
  // Makes the transition start from the closed state.
  box.element.getBoundingClientRect();
  box.element.classList.add("opened");
}

function markButton(button: HTMLElement | undefined, isOpen: boolean): void {
  if (!button) return;
  button.classList.toggle(TOGGLED, isOpen);
  button.ariaExpanded = String(isOpen);
}

/** When the order changes, lists remove and reinsert their rows. The box has to follow its row. */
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
    if (!(await account.require_e2ee_turned_off!()) || !button.isConnected) return;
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
    // Only then does it have its final height.
    setTimeout(show, MOVE_TIME);
  },

  async embed(container, isWanted) {
    const { hash } = account;
    if (account.layout === "public" || !(await account.require_e2ee_turned_off!())) return;
    if (account.hash !== hash || !container.isConnected || !isWanted()) return;
    sharing.unload(true);
    const box = new ShareBox(0, account.name);
    // In the settings, Tab must cycle through the whole panel. With this class, it would leave the panel.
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
    box.element.inert = true;
    const foldUp = () => {
      box.element.classList.remove("opened");
      setTimeout(() => box.end(), MOVE_TIME);
    };
    if (isAtOnce) box.end();
    // The row that the user is pressing mustn't move before the click.
    else if (account.boolMouseDown) window.addEventListener("mouseup", foldUp, { once: true });
    else foldUp();
  },

  holds(element) {
    // Questions and notices opened from the box cover it.
    return (
      placed !== undefined &&
      (placed.box.element.contains(element) ||
        element?.closest(".promptWindowBackDrop, #hard_message_backdrop") != null)
    );
  },
};
