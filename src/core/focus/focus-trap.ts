/**
 * Keeps the keyboard in the dialog on top while one is open. Whoever has shortcuts of their own asks `topmostModal` first
 * and stays quiet while it answers one. Every call reads the page as it is.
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

/** The layers in which an element lies, the outermost first. */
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

/** Whether an element that comes later in the page lies over another one: the first layer that isn't shared decides. */
function liesOver(later: Element, earlier: Element): boolean {
  const layers = layersOf(later);
  const others = layersOf(earlier);
  const parting = layers.findIndex((layer, index) => layer !== others[index]);
  const index = parting < 0 ? layers.length : parting;
  return levelOf(layers[index]) >= levelOf(others[index]);
}

/** The open dialog that lies on top, or null. */
export function topmostModal(root: ParentNode = document): HTMLElement | null {
  // Asked for every key: among ten thousand rows, one by one is much faster than all together.
  if (!MODALS.some((selector) => root.querySelector(selector))) return null;
  let top: HTMLElement | null = null;
  for (const modal of root.querySelectorAll<HTMLElement>(MODALS.join())) {
    if (isRendered(modal) && (!top || top.contains(modal) || liesOver(modal, top))) top = modal;
  }
  return top;
}

/** What the Tab key reaches in a part of the page, the shadows of its elements included. */
function tabbableElements(part: ParentNode): HTMLElement[] {
  const found = [...part.querySelectorAll<HTMLElement>("*")].flatMap((element) => [
    ...(element.matches(TABBABLE) ? [element] : []),
    ...(element.shadowRoot ? tabbableElements(element.shadowRoot) : []),
  ]);
  // What can be edited is reached without saying so.
  const order = (element: HTMLElement) => (element.hasAttribute("tabindex") && element.tabIndex) || Number.MAX_VALUE;
  return found
    .filter((element) => order(element) > 0 && !element.matches(":disabled") && isRendered(element))
    .sort((one, other) => order(one) - order(other));
}

/** Moves the focus to an element of a dialog, or to the dialog itself where nothing in it can have the focus. */
function focusInto(modal: HTMLElement, target: HTMLElement | undefined, focus: Focus): void {
  if (!target && !modal.hasAttribute("tabindex")) modal.tabIndex = -1;
  focus(target ?? modal);
}

/** Lets the Tab key go round in the dialog on top. Answers whether the key was taken. */
export function trapTabKey(event: KeyboardEvent, focus: Focus, root: ParentNode = document): boolean {
  if (event.key !== "Tab" || event.ctrlKey || event.altKey || event.metaKey) return false;
  const modal = topmostModal(root);
  if (!modal) return false;
  // What hangs open in a dialog has the key for itself.
  const popover = focusedElement()?.closest(":popover-open");
  if (popover && !popover.contains(modal)) return false;
  event.preventDefault();
  const elements = tabbableElements(modal);
  const focused = focusedElement();
  let place = elements.indexOf(focused as HTMLElement);
  let back = place - 1;
  if (place < 0 && focused) {
    // What a press alone reaches, such as a field within a stop, lies between two of them.
    const isBefore = (element: Node) => element.compareDocumentPosition(focused) & Node.DOCUMENT_POSITION_FOLLOWING;
    place = back = elements.findLastIndex(isBefore);
  }
  const next = event.shiftKey ? back : (place + 1) % elements.length;
  focusInto(modal, elements.at(next), focus);
  return true;
}

/** Brings the focus back when it lands outside of the dialog on top. */
export function keepFocusInModal(event: FocusEvent, focus: Focus, root: ParentNode = document): void {
  const modal = topmostModal(root);
  if (!modal || modal.contains(event.target as Node)) return;
  event.stopImmediatePropagation();
  focusInto(modal, tabbableElements(modal)[0], focus);
}
