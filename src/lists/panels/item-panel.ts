/** Opens the panel of a single item: the details of a link, or a text document. */
import "./panel.css";
import { type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { account } from "../../server/state/index.ts";
import { refreshFilterRules } from "../look/filter-rules.ts";
import { titleOf } from "../rows/row.ts";
import { addToStrip } from "./add-to-strip.ts";
import type { OpenContext } from "./open-context.ts";
import { setCurrentPanel } from "./open-path.ts";
import { closeContent, type MountedPanel, mountItem, panelKindOf } from "./panel-kinds.ts";
import { panelId, panelStrip } from "./panels.ts";

export interface ItemPanelOptions {
  mediaAutoplay?: boolean;
  /** Focus the document's headline once it has loaded. */
  focusHeadline?: boolean;
  /** The item from which a document was opened. Default: the document itself */
  documentOrigin?: number;
}

/** The latest opening into each element. An earlier one that is still loading stops. */
const latest = new WeakMap<Element, object>();

/** Opens an item's panel in the strip, or in another element. */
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

  const kind = panelKindOf(record);
  if (kind?.prepare) await kind.prepare();
  if (!isCurrent()) return;
  if (container) closePanelsIn(container);
  else if (panelStrip().panels.some((panel) => panel.matches(".bookmark") && panelId(panel) === record.stack_id))
    return;

  const panel = makeItemPanel(record, options.documentOrigin);
  if (container) {
    panel.classList.add("altMenu");
    container.append(panel);
  } else addToStrip(panel, context);

  const mounting = {
    inPlace: container !== undefined,
    instant: context?.instant === true,
    mediaAutoplay: options.mediaAutoplay === true,
  };
  let content: MountedPanel | undefined;
  try {
    content = await mountItem(panel, record, mounting);
  } finally {
    // Remove the panel if it stays empty.
    if (!content) panel.remove();
  }
  if (!content) return;
  content.show?.(mounting);
  if (container) refreshFilterRules();
  else showAsLast(panel);
  // Don't wait for the panel's animation: typing would search the lists until then.
  if (options.focusHeadline && panel.isConnected && isCurrent() && document.activeElement === focused)
    content.focus?.();
}

/** Removes the content of another element, including content that is still loading. */
export function emptyContainer(container: HTMLElement): void {
  latest.delete(container);
  closePanelsIn(container);
}

function closePanelsIn(container: HTMLElement): void {
  for (const panel of container.querySelectorAll(":scope > .menuList.bookmark")) {
    closeContent(panel);
    panel.remove();
  }
}

/** Creates an empty panel for an item. `documentOrigin` only applies to documents. */
export function makeItemPanel(record: StackRecord, documentOrigin = record.stack_id): HTMLElement {
  const panel = document.createElement("section");
  panel.className = `menuList bookmark parent_id_${record.stack_id} fully-loaded`;
  panel.setAttribute("parent_id", String(record.stack_id));
  panel.ariaLabel = titleOf(record);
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

/** Makes a panel the last one of the open path once its content is there. */
export function showAsLast(panel: HTMLElement): void {
  refreshFilterRules();
  setCurrentPanel(panel);
}
