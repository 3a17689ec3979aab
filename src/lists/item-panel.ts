/** Opens the panel of a single item: the details of a link, or a text document. */

import { type StackRecord, TEXT_DOCUMENT } from "../../shared/bookmarks/index.ts";
import { lang } from "../core/texts/translations.ts";
import { account } from "./account.ts";
import { enterStrip } from "./enter-strip.ts";
import { type DocumentHandle, neighbours } from "./neighbours.ts";
import type { OpenContext } from "./open-context.ts";
import { panelId, panelStrip } from "./panels.ts";

export interface ItemPanelOptions {
  mediaAutoplay?: boolean;
  /** The focus goes into the document's headline once it is there. */
  focusHeadline?: boolean;
  /** The item from which a document was opened; the document itself unless given. */
  documentOrigin?: number;
}

/** The latest opening into each element: an earlier one that is still loading gives up. */
const latest = new WeakMap<Element, object>();

/** Whether this page can show an item in a panel of its own. */
export function hasPanelFor({ is_url }: Pick<StackRecord, "is_url">): boolean {
  return Boolean(is_url === TEXT_DOCUMENT ? neighbours.documents : neighbours.details);
}

/** Opens an item's panel in the strip, or in an element of somebody else's. */
export async function loadLink(
  record: StackRecord,
  container?: HTMLElement,
  context?: OpenContext,
  options: ItemPanelOptions = {},
): Promise<void> {
  const target = container ?? panelStrip();
  const opening = {};
  latest.set(target, opening);
  const { hash } = account;
  const focused = document.activeElement;
  const isCurrent = () =>
    latest.get(target) === opening &&
    account.hash === hash &&
    !account.unloading &&
    context?.isCurrent() !== false &&
    (container !== undefined || account.intParent === record.stack_id);

  const isDocument = record.is_url === TEXT_DOCUMENT;
  if (isDocument) await neighbours.documents?.prepare();
  if (!isCurrent()) return;
  if (container) for (const old of container.querySelectorAll(":scope > .menuList.bookmark")) old.remove();
  else if (panelStrip().panels.some((panel) => panel.matches(".bookmark") && panelId(panel) === record.stack_id))
    return;

  const panel = makeItemPanel(record, options.documentOrigin);
  if (container) {
    panel.classList.add("altMenu");
    container.append(panel);
  } else enterStrip(panel, context);

  if (isDocument) {
    const handle = await mountDocument(panel, record);
    if (!panel.isConnected) return;
    showAsLast(panel);
    if (!options.focusHeadline || (await panelStrip().whenSettled()).cancelled) return;
    if (panel.isConnected && isCurrent() && document.activeElement === focused) handle?.focusHeadline?.();
    return;
  }
  const details = neighbours.details!;
  const inPlace = container !== undefined;
  let isBuilt = false;
  try {
    isBuilt = await details.open(bodyOf(panel), record, { inPlace, mediaAutoplay: options.mediaAutoplay === true });
  } finally {
    // Nobody needs an empty panel.
    if (!isBuilt) panel.remove();
  }
  if (!isBuilt) return;
  details.show({ inPlace, instant: context?.instant === true });
  showAsLast(panel);
}

/** Makes an empty panel for an item. `documentOrigin` counts for documents. */
export function makeItemPanel(record: StackRecord, documentOrigin = record.stack_id): HTMLElement {
  const panel = document.createElement("section");
  panel.className = `menuList bookmark parent_id_${record.stack_id} fully-loaded`;
  panel.setAttribute("parent_id", String(record.stack_id));
  panel.ariaLabel = record.nickname || record.value;
  if (record.is_url === TEXT_DOCUMENT) {
    panel.classList.add("text-document-panel");
    panel.dataset["documentOrigin"] = String(documentOrigin);
  }
  const body = document.createElement("div");
  body.className = "listPH";
  body.dataset["panelBody"] = "";
  panel.append(body);
  return panel;
}

/** Loads a document into its panel. What fails is said there. */
export async function mountDocument(panel: HTMLElement, record: StackRecord): Promise<DocumentHandle | undefined> {
  const body = bodyOf(panel);
  try {
    return await neighbours.documents?.mount(body, record);
  } catch (error) {
    console.error("Document panel could not load.", error);
    const text = document.createElement("p");
    text.role = "alert";
    text.textContent = lang("[[This document could not be opened. Close it and try again. =teopenfail1]]");
    body.replaceChildren(text);
    return undefined;
  }
}

/** Notes a panel as the one that was opened last, once it holds its item. */
export function showAsLast(panel: HTMLElement): void {
  neighbours.applyListLook();
  account.currentList = panel;
}

function bodyOf(panel: HTMLElement): HTMLElement {
  return panel.querySelector<HTMLElement>("[data-panel-body]")!;
}
