/** Reports when a dialog or overlay opens or closes anywhere on the page. */
import { callGuarded } from "../../core/errors/index.ts";

/** The encryption dialogs stay in the document while they are closed. */
const KEPT_DIALOGS = ["endtoEnd", "keyGenerator", "e2eeFeatureSelect"];
const DIALOG = [
  '[aria-modal="true"]',
  "[data-dialog-open]",
  ".promptWindowBackDrop",
  ...KEPT_DIALOGS.map((id) => `#${id}`),
].join();
const ONBOARDING = ".onboarding";
const HIDDEN = ".hidden, [hidden]";
/** Attributes that open or close dialogs, or turn an element into one */
const ATTRIBUTES = ["class", "style", "hidden", "aria-modal", "data-dialog-open", "id", "open"];

interface DialogState {
  open: boolean;
  /** The dialog was opened by the onboarding, and counts as part of it until it closes. */
  onboarding: boolean;
}

/**
 * Calls `callback` whenever a dialog has opened or closed, except during the onboarding. Returns a function that ends
 * this.
 */
export function watchDialogToggles(callback: () => void, document: Document = window.document): () => void {
  const { body } = document;
  const dialogs = new Map<Element, DialogState>();

  const scan = (node: Node) => {
    if (!(node instanceof Element)) return;
    for (const element of [node, ...node.querySelectorAll(DIALOG)]) {
      if (!dialogs.has(element) && element.matches(DIALOG)) dialogs.set(element, { open: false, onboarding: false });
    }
  };
  const check = (element: Element, state: DialogState, isFirst: boolean) => {
    const open = isOpen(element);
    const onboarding = state.onboarding || isOnboarding(element);
    const hasToggled = open !== state.open;
    state.open = open;
    state.onboarding = open && onboarding;
    if (!element.isConnected) dialogs.delete(element);
    if (hasToggled && !isFirst && !onboarding) callback();
  };
  const isTouched = (element: Element, { target, type }: MutationRecord) =>
    !element.isConnected || target.contains(element) || (type === "attributes" && element.contains(target));

  callGuarded(() => scan(body), undefined);
  for (const [element, state] of dialogs) callGuarded(() => check(element, state, true), undefined);

  const observer = new MutationObserver((records) => {
    const touched = new Set<Element>();
    for (const record of records) {
      callGuarded(() => {
        if (record.type === "childList") record.addedNodes.forEach(scan);
        else if ((record.target as Element).matches(DIALOG)) scan(record.target);
        for (const element of dialogs.keys()) if (isTouched(element, record)) touched.add(element);
      }, undefined);
    }
    for (const element of touched) callGuarded(() => check(element, dialogs.get(element)!, false), undefined);
  });
  observer.observe(body, { attributeFilter: ATTRIBUTES, childList: true, subtree: true });
  return () => {
    observer.disconnect();
    dialogs.clear();
  };
}

function isOpen(element: Element): boolean {
  if (!element.isConnected || element.closest(HIDDEN)) return false;
  if ((element.getAttribute("data-dialog-open") ?? "true") !== "true") return false;
  if (KEPT_DIALOGS.includes(element.id) && !element.classList.contains("open")) return false;
  if (element.classList.contains("is-closing")) return false;
  const { display, visibility } = getComputedStyle(element);
  return display !== "none" && visibility === "visible" && element.getClientRects().length > 0;
}

function isOnboarding(element: Element): boolean {
  const { body } = element.ownerDocument;
  return (
    body.classList.contains("onboarding") ||
    element.closest(ONBOARDING) !== null ||
    element.querySelector(ONBOARDING) !== null
  );
}
