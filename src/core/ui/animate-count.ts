/** Lets the number in an element run towards a new one, such as the count of items done. */

/** An element that counts; the handle lets a new count take the place of one that runs. */
type CountingElement = HTMLElement & { animationFrameID?: number | undefined };

/** Counts to the target in so many milliseconds, by at most one with each frame. The suffix follows the number. */
export function animateCount(element: CountingElement, target: number, suffix = "", duration = 3000): void {
  const show = (value: number) => {
    element.textContent = value.toLocaleString("en-US") + suffix;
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
  return Number.parseInt((element.textContent ?? "").replaceAll(",", ""), 10) || 0;
}
