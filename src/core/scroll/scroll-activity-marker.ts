/** Marks a scroll area for a moment after its content has grown, so that its scrollbar can show that. */

const FLAG_TIME = 1000;

export interface ScrollActivityMarker {
  /** Reports the length of a scroll area. Growth is only shown if `mark` is set. */
  update(target: Element | null | undefined, axis: "x" | "y", value: number, mark: boolean): void;
  destroy(): void;
}

/** Sets a class on an element while one of the reported areas grows, and for a second afterwards. */
export function createScrollActivityMarker(element: Element, className: string): ScrollActivityMarker {
  const lengths = new WeakMap<Element, { x?: number; y?: number }>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const unmark = () => element.classList.remove(className);
  return {
    update(target, axis, value, mark) {
      if (!target) return;
      const known = lengths.get(target) ?? {};
      lengths.set(target, known);
      const previous = known[axis];
      known[axis] = value;
      if (previous === undefined || value <= previous || !mark) return;
      element.classList.add(className);
      clearTimeout(timer);
      timer = setTimeout(unmark, FLAG_TIME);
    },
    destroy() {
      clearTimeout(timer);
      unmark();
    },
  };
}
