/**
 * Keeps the keyboard focus in the topmost dialog. Code with shortcuts of its own has to call `topmostModal` first, and
 * ignore them while there is a dialog. Nothing is cached; every call looks at the page.
 */
import { focusedElement } from "./focused-element.ts";

/** Moves the focus to an element. */
type Focus = (element: HTMLElement) => void;

const MODALS = ['[aria-modal="true"]', ".promptWindowBackDrop", "#endtoEnd.open", "#keyGenerator.open"];
const HIDDEN_REGION = '[hidden], [inert], [aria-hidden="true"]';
const TABBABLE =
  'a[href], area[href], button, input:not([type="hidden"]), select, textarea, summary, iframe, audio[controls], video[controls], [contenteditable]:not([contenteditable="false" i]), [tabindex]';

function isRendered(element: Element): boolean {
  if (element.closest(HIDDEN_REGION)) return false;
  const root = element.getRootNode();
  if (root instanceof ShadowRoot && !isRendered(root.host)) return false;
  return getComputedStyle(element).visibility === "visible" && element.getClientRects().length > 0;
}

/** The stacking contexts that contain an element, outermost first */
function layersOf(element: Element): Element[] {
  const layers: Element[] = [];
  for (let node: Element | null = element; node; node = node.parentElement) {
    const { opacity, transform, zIndex } = getComputedStyle(node);
    if (zIndex !== "auto" || transform !== "none" || Number(opacity) < 1) layers.unshift(node);
  }
  return layers;
}

function levelOf(layer: Element | undefined): number {
  return (layer && Number.parseInt(getComputedStyle(layer).zIndex, 10)) || 0;
}

/**
 * Whether an element that comes later in the document is displayed above an earlier one. The first layer that they
 * don't share decides.
 */
function isAbove(later: Element, earlier: Element): boolean {
  const layers = layersOf(later);
  const others = layersOf(earlier);
  const parting = layers.findIndex((layer, index) => layer !== others[index]);
  const index = parting < 0 ? layers.length : parting;
  return levelOf(layers[index]) >= levelOf(others[index]);
}

/** The topmost open dialog, or null */
export function topmostModal(root: ParentNode = document): HTMLElement | null {
  // This runs for every key press. With ten thousand rows, separate searches are much faster than a combined one.
  if (!MODALS.some((selector) => root.querySelector(selector))) return null;
  let top: HTMLElement | null = null;
  for (const modal of root.querySelectorAll<HTMLElement>(MODALS.join())) {
    if (isRendered(modal) && (!top || top.contains(modal) || isAbove(modal, top))) top = modal;
  }
  return top;
}

/** The elements of a part of the page that the Tab key reaches, including those in shadow roots */
function tabbableElements(part: ParentNode): HTMLElement[] {
  const found = [...part.querySelectorAll<HTMLElement>("*")].flatMap((element) => [
    ...(element.matches(TABBABLE) ? [element] : []),
    ...(element.shadowRoot ? tabbableElements(element.shadowRoot) : []),
  ]);
  // Editable elements are reachable even without a `tabindex`.
  const order = (element: HTMLElement) => (element.hasAttribute("tabindex") && element.tabIndex) || Number.MAX_VALUE;
  return found
    .filter((element) => order(element) > 0 && !element.matches(":disabled") && isRendered(element))
    .sort((one, other) => order(one) - order(other));
}

/** Focuses an element of a dialog, or the dialog itself if nothing in it can be focused. */
function focusInto(modal: HTMLElement, target: HTMLElement | undefined, focus: Focus): void {
  if (!target && !modal.hasAttribute("tabindex")) modal.tabIndex = -1;
  focus(target ?? modal);
}

/** Keeps the Tab key within the topmost dialog. Returns whether the key was handled. */
export function trapTabKey(event: KeyboardEvent, focus: Focus, root: ParentNode = document): boolean {
  if (event.key !== "Tab" || event.ctrlKey || event.altKey || event.metaKey) return false;
  const modal = topmostModal(root);
  if (!modal) return false;
  // An open popover in the dialog handles the key itself.
  const popover = focusedElement()?.closest(":popover-open");
  if (popover && !popover.contains(modal)) return false;
  event.preventDefault();
  const elements = tabbableElements(modal);
  const focused = focusedElement();
  let place = elements.indexOf(focused as HTMLElement);
  let back = place - 1;
  if (place < 0 && focused) {
    // The focused element can be clicked but isn't a tab stop, so continue from its position in the document.
    const isBefore = (element: Node) => element.compareDocumentPosition(focused) & Node.DOCUMENT_POSITION_FOLLOWING;
    place = back = elements.findLastIndex(isBefore);
  }
  const next = event.shiftKey ? back : (place + 1) % elements.length;
  focusInto(modal, elements.at(next), focus);
  return true;
}

/** Returns the focus to the topmost dialog when it moves outside. */
export function keepFocusInModal(event: FocusEvent, focus: Focus, root: ParentNode = document): void {
  const modal = topmostModal(root);
  if (!modal || modal.contains(event.target as Node)) return;
  event.stopImmediatePropagation();
  focusInto(modal, tabbableElements(modal)[0], focus);
}
