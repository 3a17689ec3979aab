/**
 * Moves a document from its panel to full screen and back. In a browser, the page's address contains the document
 * meanwhile, so that reloading opens it again. The document's controller installs this with the panel.
 */
import "./fullscreen.css";
import { buildFolderLinkHash, parseFolderLinkHash, replaceLocationHash } from "../../../shared/bookmarks/index.ts";
import { reportError } from "../../core/error-reports/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { makeElement, movePreservingState } from "../../core/ui/index.ts";
import { type PanelStrip, restoreDocumentOrigin } from "../../lists/index.ts";
import type { EditorSelection } from "../editor/index.ts";
import type { DocumentExtra, OpenTextDocument } from "../store/index.ts";
import { ContinuousDocumentView } from "./continuous-document-view.ts";
import { allInSight } from "./in-sight.ts";
import { installTabIcon } from "./tab-icon.ts";

/**
 * Lets an open document be shown in full screen, with its button or through the page's address. Escape returns to the
 * panel.
 */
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
  /** Aborted when the document returns to its panel */
  #shown = new AbortController();
  /** The selection and the scroll position when full screen was opened */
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

  /** Returns to the panel because something else is shown next. */
  leave(): void {
    if (!this.#view.overlay) return;
    this.#forgetAddress();
    this.set(false);
  }

  /** Call this when the panel with the document is removed. */
  destroy(): void {
    const { overlay } = this.#view;
    if (!overlay) return;
    if (this.#open.context.current) this.#forgetAddress();
    this.#shown.abort();
    this.#view.setExpanded(false);
    this.#view.overlay = null;
    overlay.remove();
  }

  /** The parameters for this document in the address */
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
    // Keep the height of the panel, so that the lists don't move.
    body.style.minHeight = `${body.offsetHeight}px`;
    document.body.append(overlay);
    movePreservingState(frame, view.bar);
    movePreservingState(overlay, view.element);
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
    // From here, Escape returns to the panel.
    view.focusExpandButton();
  }

  #leave(): void {
    const view = this.#view;
    const { body } = this.#open;
    const selection = view.core.selection() ?? this.#selection;
    const reading = view.overlay?.scrollTop === this.#scrollTop ? [] : allInSight(view.core.element.children);
    this.#shown.abort();
    // Otherwise the lists would scroll to the focused element while it is moved.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    movePreservingState(body.parentElement!, view.bar, body);
    movePreservingState(body, view.element);
    body.style.minHeight = "";
    view.overlay?.remove();
    view.overlay = null;
    view.setExpanded(false);
    // Returns the focus to the text.
    if (selection && view.editable) view.core.element.focus({ preventScroll: true });
    else view.focusExpandButton();
    view.core.restoreSelection(selection);
    // The lines in the panel are shorter. If there isn't enough room for everything, the beginning is more important,
    // and the edited section most of all.
    const written = reading.find((section) => section.contains(getSelection()!.focusNode));
    for (const section of [reading.at(-1), reading[0], written]) section?.scrollIntoView({ block: "nearest" });
    // The lists beside it don't move.
    const strip = body.closest<PanelStrip>("#menuStack");
    strip?.places.settle(strip.recordOf(body));
  }
}

/** The element at the top of the window, unless that is the title */
function firstInSight(text: Element): { element: Element; top: number } | undefined {
  const element = allInSight(text.children)[0];
  return element?.previousElementSibling ? { element, top: element.getBoundingClientRect().top } : undefined;
}
