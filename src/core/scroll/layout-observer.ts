/** Tells when an element's layout may have changed, for those who have to measure it again. */
import { callGuarded } from "../errors/index.ts";
import { DECORATION } from "./decoration.ts";

/**
 * Calls back whenever the element, its children or the extra elements change size, and whenever something in it comes,
 * goes or looks different. Several calls can come in one frame, so callers put off what they do to the next one.
 * What lies in `ignoreElement` doesn't count. Answers the function that ends it.
 */
export function observeLayoutChanges(
  element: HTMLElement,
  onChange: () => void,
  extraElements: readonly (Element | null | undefined)[] = [],
  ignoreElement: Element | null = null,
): () => void {
  const sizes = typeof ResizeObserver === "undefined" ? null : new ResizeObserver(() => onChange());
  let observed = new Set<Element>();

  const observeSizes = () => {
    if (!sizes) return;
    const children = callGuarded(() => [...element.children], []);
    const wanted = new Set<Element>();
    for (const candidate of [element, ...children, ...extraElements]) {
      if (!candidate || candidate === ignoreElement) continue;
      if (!callGuarded(() => candidate.matches(DECORATION), true)) wanted.add(candidate);
    }
    for (const old of observed) if (!wanted.has(old)) callGuarded(() => sizes.unobserve(old), undefined);
    for (const added of wanted) if (!observed.has(added)) callGuarded(() => sizes.observe(added), undefined);
    observed = wanted;
  };

  const counts = (record: MutationRecord) => {
    const target = record.target instanceof Element ? record.target : record.target.parentElement;
    if (ignoreElement?.contains(record.target) || target?.closest(DECORATION)) return false;
    if (record.type !== "childList") return true;
    return ![...record.addedNodes, ...record.removedNodes].every(isDecoration);
  };

  const mutations =
    typeof MutationObserver === "undefined"
      ? null
      : new MutationObserver((records) => {
          const changes = records.filter((record) => callGuarded(() => counts(record), false));
          if (!changes.length) return;
          if (changes.some(({ type }) => type === "childList")) observeSizes();
          onChange();
        });

  observeSizes();
  mutations?.observe(element, {
    attributeFilter: ["class", "hidden", "style"],
    characterData: true,
    childList: true,
    subtree: true,
  });
  // A picture that has loaded takes its place.
  const onLoad = () => onChange();
  element.addEventListener("load", onLoad, true);

  return () => {
    sizes?.disconnect();
    mutations?.disconnect();
    element.removeEventListener("load", onLoad, true);
  };
}

function isDecoration(node: Node): boolean {
  return node instanceof Element && node.matches(DECORATION);
}
