/** The animations for showing and hiding rows and panels of the details */
import { isMotionReduced } from "../../core/preferences/index.ts";

/** In milliseconds. Browsers don't end animations in a hidden page, so after the second time they count as ended. */
const TIME = 300;
const MAX_TIME = 350;

function slide(element: HTMLElement, opens: boolean): Animation {
  const { style } = element;
  // Only the animation should move it.
  style.transition = "none";
  // All vertical dimensions must end at 0, or the layout would jump in the last frame.
  const closed = { height: "0px", minHeight: "0px", paddingBlock: "0px", marginBlock: "0px", opacity: 0 };
  const open = { height: `${element.offsetHeight}px`, opacity: 1 };
  const timing = { duration: isMotionReduced() ? 0 : TIME, easing: "cubic-bezier(0.2, 0.8, 0.2, 1)" };
  return element.animate(opens ? [closed, open] : [open, closed], timing);
}

/** Expands an element to the height of its content. */
export function slideOpen(element: HTMLElement): Animation {
  element.style.height = element.style.opacity = "";
  const animation = slide(element, true);
  animation.addEventListener("finish", () => {
    element.style.transition = "";
  });
  return animation;
}

/** Collapses an element. `done` has to hide or remove it, or it reappears. */
export function slideClose(element: HTMLElement, done: () => void = () => {}): Animation {
  const animation = slide(element, false);
  let isDone = false;
  const end = () => {
    if (isDone) return;
    isDone = true;
    clearTimeout(timer);
    done();
  };
  const timer = setTimeout(end, MAX_TIME);
  animation.addEventListener("finish", end);
  return animation;
}
