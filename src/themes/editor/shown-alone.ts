/**
 * Hides everything in an element except one control and its ancestors. The layout doesn't change, and the control keeps
 * the current press.
 */

const PATH = "settings-preview-path";
const HIDDEN = "settings-preview-hidden";
const TARGET = "settings-preview-target";

/**
 * Shows only `kept` in `root`, and `also` if there is such an element. Returns the function that shows everything
 * again.
 */
export function showAlone(root: HTMLElement, kept: Element, also: Element | null): () => void {
  const path = new Set<Element>();
  for (const shown of also ? [kept, also] : [kept]) {
    for (let around = shown.parentElement; around; around = around.parentElement) {
      path.add(around);
      if (around === root) break;
    }
  }
  const hidden = [...path]
    .flatMap(({ children }) => [...children])
    .filter((child) => child !== kept && child !== also && !path.has(child));
  for (const element of path) element.classList.add(PATH);
  for (const element of hidden) element.classList.add(HIDDEN);
  kept.classList.add(TARGET);
  return () => {
    for (const element of [kept, ...path, ...hidden]) element.classList.remove(PATH, HIDDEN, TARGET);
  };
}
