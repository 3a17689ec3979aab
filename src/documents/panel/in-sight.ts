/** Which parts of a document somebody sees, in its panel or in full screen: those are to stay in place. */

/** So high are the bars at the window's top, in pixels. */
const BARS = 60;

/** The elements that stand in the window, below the bars. */
export function allInSight(elements: Iterable<Element>): Element[] {
  return Array.from(elements).filter((element) => {
    const { bottom, top } = element.getBoundingClientRect();
    return bottom > BARS && top < innerHeight;
  });
}
