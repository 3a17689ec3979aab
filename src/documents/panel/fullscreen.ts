/**
 * Lifts a document out of its panel, over the whole window, and gives it back. In a browser the page's address names it meanwhile, so
 * that it opens there again. The document's controller begins it with the panel.
 */
import "./fullscreen.css";
import { buildFolderLinkHash, parseFolderLinkHash, replaceLocationHash } from "../../../shared/bookmarks/index.ts";
import { reportError } from "../../core/error-reports/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { makeElement, moveAlive } from "../../core/ui/index.ts";
import { type PanelStrip, restoreDocumentOrigin } from "../../lists/index.ts";
import type { EditorSelection } from "../editor/index.ts";
import type { DocumentExtra, OpenTextDocument } from "../store/index.ts";
import { ContinuousDocumentView } from "./continuous-document-view.ts";
import { allInSight } from "./in-sight.ts";
import { installTabIcon } from "./tab-icon.ts";

/** Lets an open document fill the window, by its button, by the page's address and back by Escape. */
export function addFullscreen(open: OpenTextDocument): DocumentExtra {
  const { view } = open;
  if (!(view instanceof ContinuousDocumentView)) throw new Error("This view can't fill the window.");
  const fullscreen = new DocumentFullscreen(open, view);
  open.setFullscreen = (isOn) => fullscreen.set(isOn);
  open.leaveFullscreen = () => fullscreen.leave();
  view.onToggleFullscreen = () => fullscreen.toggle();
  view.onEscape = () => view.overlay && fullscreen.toggle();
  return { destroy: () => fullscreen.destroy() };
}

class DocumentFullscreen {
  readonly #open: OpenTextDocument;
  readonly #view: ContinuousDocumentView;
  /** What ends when the document goes back. */
  #shown = new AbortController();
  /** Where somebody was writing, and how far they had scrolled, when the document came to fill the window. */
  #selection: EditorSelection | null = null;
  #scrollTop = 0;

  constructor(open: OpenTextDocument, view: ContinuousDocumentView) {
    this.#open = open;
    this.#view = view;
  }

  set(isOn: boolean): void {
    if (isOn === (this.#view.overlay !== null)) return;
    this.#view.sectionMenu.close();
    if (isOn) this.#enter();
    else this.#leave();
  }

  toggle(): void {
    const { body, context, stack } = this.#open;
    if (!context.current || !body.isConnected) return;
    const isEntering = !this.#view.overlay;
    const named = this.#named();
    if (isOutsideDesktop && isEntering && !named) {
      const origin = body.closest<HTMLElement>("[data-document-origin]")?.dataset["documentOrigin"] ?? stack.stack_id;
      replaceLocationHash(buildFolderLinkHash(stack.stack_id, location.hash, origin));
    }
    if (isOutsideDesktop && !isEntering && named) replaceLocationHash(named.previous);
    this.set(isEntering);
    if (!isOutsideDesktop || isEntering || !named) return;
    const isCurrent = () => context.current && location.hash === named.previous;
    restoreDocumentOrigin(named, stack, isCurrent).catch(reportError);
  }

  /** Goes back because something else is shown next. */
  leave(): void {
    if (!this.#view.overlay) return;
    this.#forgetAddress();
    this.set(false);
  }

  /** The panel goes, and its document with it. */
  destroy(): void {
    const { overlay } = this.#view;
    if (!overlay) return;
    if (this.#open.context.current) this.#forgetAddress();
    this.#shown.abort();
    this.#view.setExpanded(false);
    this.#view.overlay = null;
    overlay.remove();
  }

  /** What the address says of this document in full screen. */
  #named() {
    const link = parseFolderLinkHash(location.hash);
    return link?.id === Number(this.#open.stack.stack_id) ? link : undefined;
  }

  #forgetAddress(): void {
    const named = isOutsideDesktop ? this.#named() : undefined;
    if (named) replaceLocationHash(named.previous);
  }

  #enter(): void {
    const view = this.#view;
    const { body } = this.#open;
    this.#selection = view.core.selection();
    const overlay = makeElement("div", "text-document-overlay");
    overlay.role = "dialog";
    overlay.ariaModal = "true";
    overlay.ariaLabel = view.labels.document;
    const frame = makeElement("div", "text-document-frame");
    overlay.append(frame);
    const reading = firstInSight(view.core.element);
    // The panel keeps its height, and the lists their place.
    body.style.minHeight = `${body.offsetHeight}px`;
    document.body.append(overlay);
    moveAlive(frame, view.bar);
    moveAlive(overlay, view.element);
    view.overlay = overlay;
    if (reading) overlay.scrollTop = reading.element.getBoundingClientRect().top - reading.top;
    this.#scrollTop = overlay.scrollTop;
    view.setExpanded(true);
    this.#shown = new AbortController();
    const { signal } = this.#shown;
    if (isOutsideDesktop) {
      signal.addEventListener("abort", installTabIcon(view));
      window.addEventListener("hashchange", () => !this.#named() && body.isConnected && this.set(false), { signal });
    }
    view.core.restoreSelection(this.#selection);
    // From here Escape leads back.
    view.focusExpandButton();
  }

  #leave(): void {
    const view = this.#view;
    const { body } = this.#open;
    const selection = view.core.selection() ?? this.#selection;
    const reading = view.overlay?.scrollTop === this.#scrollTop ? [] : allInSight(view.core.element.children);
    this.#shown.abort();
    // The lists would scroll to what has the focus while it moves.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    moveAlive(body.parentElement!, view.bar, body);
    moveAlive(body, view.element);
    body.style.minHeight = "";
    view.overlay?.remove();
    view.overlay = null;
    view.setExpanded(false);
    // Whoever was writing goes on.
    if (selection && view.editable) view.core.element.focus({ preventScroll: true });
    else view.focusExpandButton();
    view.core.restoreSelection(selection);
    // The panel's lines are shorter: where not all has room, the beginning counts more, and most of all what is being written.
    const written = reading.find((section) => section.contains(getSelection()!.focusNode));
    for (const section of [reading.at(-1), reading[0], written]) section?.scrollIntoView({ block: "nearest" });
    // The lists beside it stay where they are.
    const strip = body.closest<PanelStrip>("#menuStack");
    strip?.places.settle(strip.recordOf(body));
  }
}

/** What somebody reads at the top of the window, unless that is the title. */
function firstInSight(text: Element): { element: Element; top: number } | undefined {
  const element = allInSight(text.children)[0];
  return element?.previousElementSibling ? { element, top: element.getBoundingClientRect().top } : undefined;
}
