/** How rows and panels of the details come and go. */
import { isMotionReduced } from "../../core/preferences/index.ts";

/** In milliseconds. A page that nobody sees doesn't end its animations: then the second time counts. */
const TIME = 300;
const LONGEST_TIME = 350;

function slide(element: HTMLElement, opens: boolean): Animation {
  const { style } = element;
  // The animation alone moves it.
  style.transition = "none";
  // Of what an element has besides, nothing may be left for the last frame.
  const closed = { height: "0px", minHeight: "0px", paddingBlock: "0px", marginBlock: "0px", opacity: 0 };
  const open = { height: `${element.offsetHeight}px`, opacity: 1 };
  const timing = { duration: isMotionReduced() ? 0 : TIME, easing: "cubic-bezier(0.2, 0.8, 0.2, 1)" };
  return element.animate(opens ? [closed, open] : [open, closed], timing);
}

/** Lets an element unfold. From then on it is as high as what it holds. */
export function slideOpen(element: HTMLElement): Animation {
  element.style.height = element.style.opacity = "";
  const animation = slide(element, true);
  animation.addEventListener("finish", () => {
    element.style.transition = "";
  });
  return animation;
}

/** Lets an element fold away. `done` has to take it out of sight, or it is there again. */
export function slideClose(element: HTMLElement, done: () => void = () => {}): Animation {
  const animation = slide(element, false);
  let isDone = false;
  const end = () => {
    if (isDone) return;
    isDone = true;
    clearTimeout(timer);
    done();
  };
  const timer = setTimeout(end, LONGEST_TIME);
  animation.addEventListener("finish", end);
  return animation;
}
