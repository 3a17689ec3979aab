/**
 * The contents that a panel can have besides the rows of a folder: a link's details or a text document. Subsystems
 * register their kind when the page starts; the lists open, update and close the panels. Without its kind, an item
 * can't be opened in a panel.
 */
import { type StackKind, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { lang } from "../../core/texts/index.ts";

export interface MountOptions {
  mediaAutoplay: boolean;
  /** The panel is inside another element, not in the strip. */
  inPlace: boolean;
  /** Shows everything immediately, without animations. */
  instant: boolean;
}

/** The content of one panel, until the panel closes */
export interface MountedPanel {
  /** Called when the panel is in its place and its content may appear. */
  show?(options: MountOptions): void;
  /** Focuses the place where the user would start to write. */
  focus?(): void;
  /** Called when the item, or only its icon, has changed. */
  refresh?(record: StackRecord, what: "item" | "icon"): Promise<void>;
  /** Called before the panel closes. Saves everything and removes all listeners. */
  close?(): void;
}

export interface PanelKind {
  /** Called before the first panel opens, to load what it needs. */
  prepare?(): Promise<void>;
  /** Fills a panel. Resolves with nothing if the panel has been closed in the meantime. */
  mount(body: HTMLElement, record: StackRecord, options: MountOptions): Promise<MountedPanel | undefined>;
  /** Shows the item in the page's address in full screen. Its panel is open. */
  expandFromHash?(stackId: number): void;
}

const kinds = new Map<StackKind, PanelKind>();

interface OpenContent {
  content: MountedPanel;
  stackId: number;
}
const mounted = new Map<Element, OpenContent>();

/** Registers a kind of panel, or removes it. */
export function registerPanelKind(of: StackKind, kind: PanelKind | undefined): void {
  if (kind) kinds.set(of, kind);
  else kinds.delete(of);
}

/** The kind of panel for an item, if there is one */
export function panelKindOf({ is_url }: Pick<StackRecord, "is_url">): PanelKind | undefined {
  return kinds.get(is_url);
}

/** Whether this page can show an item in a panel of its own */
export function hasPanelFor(record: Pick<StackRecord, "is_url">): boolean {
  return panelKindOf(record) !== undefined;
}

/** Whether an item is open in a panel */
export function isOpenInPanel(stackId: number): boolean {
  return [...mounted.values()].some((each) => each.stackId === stackId);
}

/** Fills the panel of an item. Errors are shown in the panel for documents, and thrown for links. */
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
    // The panel was closed in the meantime.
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
    // The user may have opened it right after the computer woke up, and has to close it only if it fails again.
    const openAgain = async () => {
      if (!text.isConnected) return;
      text.remove();
      const content = await mountItem(panel, record, options);
      content?.show?.(options);
    };
    if (!navigator.onLine) window.addEventListener("online", () => void openAgain(), { once: true });
    return {};
  }
}

/** Updates all panels that show an item. */
export async function refreshPanelsOf(record: StackRecord, what: "item" | "icon" = "item"): Promise<void> {
  for (const { content, stackId } of [...mounted.values()]) {
    if (stackId === record.stack_id) await content.refresh?.(record, what);
  }
}

/** Focuses the content of a panel, where it can be edited. */
export function focusContent(panel: Element): void {
  mounted.get(panel)?.content.focus?.();
}

/** Ends the content of a panel, before the panel is removed. */
export function closeContent(panel: Element): void {
  const open = mounted.get(panel);
  mounted.delete(panel);
  open?.content.close?.();
}

/** Ends the content of all panels, when the account is closed. */
export function closeAllContents(): void {
  for (const panel of [...mounted.keys()]) closeContent(panel);
}
