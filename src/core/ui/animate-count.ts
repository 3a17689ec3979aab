/** Animates a number in an element, such as a count of completed items. */
import { currentLanguage } from "../texts/index.ts";

/** An element with a running count. The handle allows a new count to replace it. */
type CountingElement = HTMLElement & { animationFrameID?: number | undefined };

/** Counts to the target within `duration` milliseconds, by at most one per frame. The suffix follows the number. */
export function animateCount(element: CountingElement, target: number, suffix = "", duration = 3000): void {
  const show = (value: number) => {
    element.textContent = value.toLocaleString(currentLanguage()) + suffix;
  };
  const finish = () => {
    show(target);
    element.animationFrameID = undefined;
  };

  if (element.animationFrameID !== undefined) cancelAnimationFrame(element.animationFrameID);
  const start = shownNumber(element);
  if (duration === 0 || start === target) {
    finish();
    return;
  }

  const startTime = performance.now();
  const step = (time: number) => {
    const elapsed = time - startTime;
    const ideal = start + Math.trunc(((target - start) * elapsed) / duration);
    const shown = shownNumber(element);
    const value = Math.abs(ideal - shown) > 1 ? shown + Math.sign(ideal - shown) : ideal;
    if (value === target || elapsed >= duration) {
      finish();
      return;
    }
    show(value);
    element.animationFrameID = requestAnimationFrame(step);
  };
  element.animationFrameID = requestAnimationFrame(step);
}

function shownNumber(element: HTMLElement): number {
  const [number] = /^(?:\d|[.,\s](?=\d{3}))*/.exec(element.textContent ?? "")!;
  return Number(number.replace(/\D/g, ""));
}
