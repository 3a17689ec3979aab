/**
 * What may fill a panel of the strip beside the rows of a folder: a link's details, a text document. A subsystem registers its
 * kind when the page starts; the lists open, refresh and close the panels. While a kind isn't there, nothing leads to it.
 */
import { type StackKind, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";

export interface MountOptions {
  mediaAutoplay: boolean;
  /** The panel lies in an element of somebody else's, not in the strip. */
  inPlace: boolean;
  /** Everything is to be there at once, without motion. */
  instant: boolean;
}

/** One panel's content, from its mounting until its panel closes. */
export interface MountedPanel {
  /** The panel has its place, and what it holds may come into view. */
  show?(options: MountOptions): void;
  /** Gives the focus to where somebody begins to write. */
  focus?(): void;
  /** Follows a change of the item that is shown, or of its icon alone. */
  refresh?(record: StackRecord, what: "item" | "icon"): Promise<void>;
  /** Ends what it listens to and saves what isn't saved. The panel goes. */
  close?(): void;
}

export interface PanelKind {
  /** Loads what its panels need before the first one comes in. */
  prepare?(): Promise<void>;
  /** Fills a panel's body. Resolves with nothing when the panel is no longer wanted. */
  mount(body: HTMLElement, record: StackRecord, options: MountOptions): Promise<MountedPanel | undefined>;
  /** Fills the window with the item that the page's address names, whose panel is open. */
  expandFromHash?(stackId: number): void;
}

const kinds = new Map<StackKind, PanelKind>();

interface OpenContent {
  content: MountedPanel;
  stackId: number;
}
const mounted = new Map<Element, OpenContent>();

/** Lets items of a kind open in panels; without a kind, no longer. */
export function registerPanelKind(of: StackKind, kind: PanelKind | undefined): void {
  if (kind) kinds.set(of, kind);
  else kinds.delete(of);
}

/** How an item is shown in a panel of its own, if it can be. */
export function panelKindOf({ is_url }: Pick<StackRecord, "is_url">): PanelKind | undefined {
  return kinds.get(is_url);
}

/** Whether this page can show an item in a panel of its own. */
export function hasPanelFor(record: Pick<StackRecord, "is_url">): boolean {
  return panelKindOf(record) !== undefined;
}

/** Whether an item is open in a panel. */
export function isOpenInPanel(stackId: number): boolean {
  return [...mounted.values()].some((each) => each.stackId === stackId);
}

/** Fills an item's panel. A document that fails says so in its panel; a link's details reject. */
export async function mountItem(
  panel: HTMLElement,
  record: StackRecord,
  options: MountOptions,
): Promise<MountedPanel | undefined> {
  const body = panel.querySelector<HTMLElement>("[data-panel-body]")!;
  const open: OpenContent = { content: {}, stackId: record.stack_id };
  mounted.set(panel, open);
  try {
    const content = await panelKindOf(record)!.mount(body, record, options);
    const isOpen = mounted.get(panel) === open;
    if (content && isOpen) open.content = content;
    else if (isOpen) mounted.delete(panel);
    // The panel has gone meanwhile.
    else content?.close?.();
    return isOpen ? content : undefined;
  } catch (error) {
    if (mounted.get(panel) !== open) return undefined;
    mounted.delete(panel);
    if (record.is_url !== TEXT_DOCUMENT) throw error;
    console.error("Document panel could not load.", error);
    const text = document.createElement("p");
    text.role = "alert";
    text.textContent = lang("[[This document could not be opened. Close it and try again. =teopenfail1]]");
    body.replaceChildren(text);
    return {};
  }
}

/** Has every panel that shows an item follow its change. */
export async function refreshPanelsOf(record: StackRecord, what: "item" | "icon" = "item"): Promise<void> {
  for (const { content, stackId } of [...mounted.values()]) {
    if (stackId === record.stack_id) await content.refresh?.(record, what);
  }
}

/** Moves the focus into what a panel holds, where it can be written. */
export function focusContent(panel: Element): void {
  mounted.get(panel)?.content.focus?.();
}

/** Ends what a panel holds, before the panel itself goes. */
export function closeContent(panel: Element): void {
  const open = mounted.get(panel);
  mounted.delete(panel);
  open?.content.close?.();
}

/** Ends what all panels hold, as the account is left. */
export function closeAllContents(): void {
  for (const panel of [...mounted.keys()]) closeContent(panel);
}
