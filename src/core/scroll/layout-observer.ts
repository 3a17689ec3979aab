/** Notifies when an element's layout may have changed and has to be measured again. */
import { callGuarded } from "../errors/index.ts";
import { DECORATION } from "./decoration.ts";

/**
 * Calls `onChange` whenever the element, its children or the extra elements change their size, and whenever anything
 * inside is added, removed or changes its look. This can happen several times per frame, so callers should postpone
 * their work to the next one. Changes in `ignoreElement` don't count. Returns a function that ends this.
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
  // A loaded picture changes the layout.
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
