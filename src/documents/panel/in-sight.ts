/** Which parts of a document are visible, in its panel or in full screen. These should keep their position. */

/** The height of the bars at the top of the window, in pixels */
const BARS = 60;

/** The elements that are visible below the bars */
export function allInSight(elements: Iterable<Element>): Element[] {
  return Array.from(elements).filter((element) => {
    const { bottom, top } = element.getBoundingClientRect();
    return bottom > BARS && top < innerHeight;
  });
}
