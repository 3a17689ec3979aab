/**
 * Copies bookmarks and folders to the clipboard, and pastes them into a folder of the open account. The lists pass
 * their keys to it; it handles the page's own copy and paste events itself. Ends with the visit of the manager page.
 */
import { codeOf } from "../../core/errors/index.ts";
import { focusedElement, topmostModal } from "../../core/focus/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { commandLetter } from "../../core/shortcuts/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, showCopiedTooltip } from "../../core/ui/index.ts";
import { isPlacingItems } from "../../quick-bar/index.ts";
import { account, isPublicPage, isSealedAccount } from "../../server/state/index.ts";
import { isWholeAccountLoaded, waitForWholeAccount } from "../whole-account.ts";
import {
  buildClipboardTree,
  type ClipboardBookmarkItem,
  DOCUMENT_UNSUPPORTED,
  looksLikeBookmarkHtml,
  toBookmarkHtml,
} from "./clipboard-form.ts";
import {
  type CopySource,
  findCopySource,
  findPasteTarget,
  handlesOwnPaste,
  type PasteTarget,
  resolveFocusTarget,
} from "./clipboard-places.ts";

/** Both contain the same, so that it can also be pasted as text. */
const FORMATS = ["text/html", "text/plain"] as const;

function textOf({ items }: CopySource): string {
  return toBookmarkHtml(buildClipboardTree(account.stack, items));
}

function fillClipboard(data: DataTransfer, text: string): void {
  for (const format of FORMATS) data.setData(format, text);
}

export class BookmarkClipboard {
  /** What a running copy command writes */
  pendingHtml: string | null = null;
  /** The last key press pasted, and the key is still held down. */
  repeatingPaste = false;
  pasting = false;
  readonly #ended = new AbortController();

  constructor() {
    const { signal } = this.#ended;
    window.addEventListener("copy", (event) => this.#handleCopyEvent(event), { signal });
    window.addEventListener("paste", (event) => this.#handlePaste(event), { signal });
    document.body.addEventListener("unload", () => this.destroy(), { signal });
  }

  get isDestroyed(): boolean {
    return this.#ended.signal.aborted;
  }

  destroy(): void {
    this.#ended.abort();
  }

  /** Whether the lists can currently copy and paste */
  available(): boolean {
    const { disableShortcuts, settingsOpen, unloading } = account;
    const isBusy = unloading || disableShortcuts || settingsOpen || isPlacingItems();
    return !this.isDestroyed && !isBusy && !topmostModal();
  }

  /** Handles a key in the lists. Returns whether it did. */
  handleKey(event: KeyboardEvent): boolean {
    const { altKey, ctrlKey, defaultPrevented, metaKey, repeat, shiftKey } = event;
    const isCommand = (ctrlKey || metaKey) && !altKey && !shiftKey;
    const letter = commandLetter(event);
    this.repeatingPaste = isCommand && letter === "v" && repeat;
    if (!isCommand || letter !== "c" || defaultPrevented) return false;
    const source = this.source(event.target as Element);
    if (!source) return false;
    event.preventDefault();
    if (!repeat) void this.copy(source);
    return true;
  }

  /** What would be copied from an element */
  source(element: Element | null | undefined): CopySource | null {
    return this.available() ? findCopySource(element ?? null) : null;
  }

  /** Copies items to the clipboard, and shows a message, also after a failure. */
  async copy(source: CopySource): Promise<void> {
    const isCurrent = this.#followAccount();
    try {
      // Check before accessing the clipboard, which has its own errors.
      const text = isWholeAccountLoaded() ? textOf(source) : waitForWholeAccount().then(() => textOf(source));
      if (typeof navigator.clipboard?.write === "function") await this.#write(text);
      else this.#writeByCommand(await text);
      if (isCurrent()) showCopiedTooltip({ target: source.node }, { placement: "element" });
    } catch (error) {
      if (isCurrent()) this.copyFailed(error);
    }
  }

  /** Adds items one after the other, a folder before its contents. Rejects at the first one that fails. */
  async importItems(items: readonly ClipboardBookmarkItem[], target: PasteTarget): Promise<void> {
    const isCurrent = this.#followAccount();
    const links: number[] = [];
    const open = [{ items, at: 0, parent_id: target.parent_id, order_id: target.order_id }];
    try {
      while (open.length) {
        const list = open.at(-1)!;
        const item = list.items[list.at++];
        if (!item) {
          open.pop();
          continue;
        }
        if (!isCurrent()) return;
        const { children, description, name, notes, tags, type, url } = item;
        const added = await account.addBookmark(type === "link" ? url : name, list.parent_id, {
          forceType: type,
          nickname: name,
          titled: type === "link",
          ...{ description, tags, notes },
          preserveMetadata: true,
          rejectOnError: true,
          orderId: list.order_id++,
          isCurrent,
        });
        if (!isCurrent()) return;
        if (!added || !("stack_id" in added)) throw new Error("Bookmark creation did not complete.");
        if (type === "link") links.push(added.stack_id);
        else open.push({ items: children, at: 0, parent_id: added.stack_id, order_id: 1 });
      }
    } finally {
      if (links.length && isCurrent()) void prepareDetails(links);
    }
  }

  copyFailed(error: unknown): void {
    if (codeOf(error) === DOCUMENT_UNSUPPORTED) {
      showHardMessage(
        lang("[[Your selection includes a text document. Only folders and links can be copied. =cbdocu]]"),
      );
      return;
    }
    console.error("The bookmarks could not be copied.", error);
    const reason = error instanceof Error ? error.message : String(error);
    showHardMessage(fill(lang("[[The bookmarks could not be copied: {error} =cbfail]]"), { error: reason }));
  }

  pasteFailed(error: unknown): void {
    console.error("The bookmarks could not be pasted.", error);
    showHardMessage(lang("[[Import failed. Any bookmarks already added are still in your account. =smpa08]]"));
  }

  /** Returns a function that tells whether the current account is still open. */
  #followAccount(): () => boolean {
    const { hash } = account;
    return () => !this.isDestroyed && !account.unloading && account.hash === hash;
  }

  /**
   * Texts that are still being decrypted can follow later, but the browser only allows access to the clipboard during
   * the key press.
   */
  async #write(text: string | Promise<string>): Promise<void> {
    let failure: unknown;
    const blobs = FORMATS.map(async (type) => {
      try {
        return new Blob([await text], { type });
      } catch (error) {
        failure = error;
        throw error;
      }
    });
    for (const blob of blobs) blob.catch(() => {});
    try {
      const [html, plain] = blobs as [Promise<Blob>, Promise<Blob>];
      await navigator.clipboard.write([new ClipboardItem({ "text/html": html, "text/plain": plain })]);
    } catch (error) {
      throw failure ?? error;
    }
  }

  /** For pages without a secure connection, in which browsers offer no other way */
  #writeByCommand(text: string): void {
    const focused = resolveFocusTarget(focusedElement());
    const field = document.createElement("textarea");
    field.value = text;
    field.style.cssText = "position: fixed; inset: 0 auto auto 0; opacity: 0; pointer-events: none";
    this.pendingHtml = text;
    try {
      document.body.append(field);
      field.select();
      if (!document.execCommand("copy")) throw new Error("The browser has refused.");
    } finally {
      this.pendingHtml = null;
      field.remove();
      if (focused instanceof HTMLElement && focused.isConnected) focused.focus({ preventScroll: true });
    }
  }

  /** A copy command from a menu refers to the focused row. */
  #handleCopyEvent(event: ClipboardEvent): void {
    const { clipboardData, defaultPrevented } = event;
    if (defaultPrevented || !clipboardData || !this.available()) return;
    try {
      let text = this.pendingHtml;
      if (text === null) {
        const source = this.source(focusedElement());
        if (!source) return;
        if (!isWholeAccountLoaded()) {
          event.preventDefault();
          void this.copy(source);
          return;
        }
        text = textOf(source);
        showCopiedTooltip({ target: source.node }, { placement: "element" });
      }
      fillClipboard(clipboardData, text);
    } catch (error) {
      this.copyFailed(error);
    }
    event.preventDefault();
  }

  #handlePaste(event: ClipboardEvent): void {
    const isRepeated = this.repeatingPaste;
    this.repeatingPaste = false;
    const { clipboardData, defaultPrevented } = event;
    if (defaultPrevented || !clipboardData || !this.available()) return;
    const focused = resolveFocusTarget(focusedElement());
    if (handlesOwnPaste(focused)) return;
    const plain = clipboardData.getData("text/plain");
    const text = looksLikeBookmarkHtml(plain) ? plain : clipboardData.getData("text/html");
    if (!looksLikeBookmarkHtml(text)) return;
    event.preventDefault();
    const target = isRepeated || this.pasting ? null : findPasteTarget(focused);
    if (target) void this.#paste(text, target, () => insertWords(focused, plain));
  }

  /** `keepWords` handles text without bookmarks. */
  async #paste(text: string, target: PasteTarget, keepWords: () => boolean): Promise<void> {
    const isCurrent = this.#followAccount();
    this.pasting = true;
    try {
      const { parseBookmarkHtml } = await import("./parse-bookmark-html.ts");
      const items = parseBookmarkHtml(text);
      if (!items.length && keepWords()) return;
      if (!items.length) throw new Error("No supported bookmarks in the clipboard.");
      await this.importItems(items, target);
    } catch (error) {
      if (isCurrent()) this.pasteFailed(error);
    } finally {
      this.pasting = false;
    }
  }
}

/**
 * Inserts text into the field that it was pasted into, as the browser would. Returns false if there is no such field.
 */
function insertWords(element: Element | null, words: string): boolean {
  if (!(element instanceof HTMLInputElement) || !words || document.activeElement !== element) return false;
  return document.execCommand("insertText", false, words);
}

/**
 * Makes the server read the web pages of new links, a few at a time. For an encrypted account, the lists fill in the
 * data themselves.
 */
async function prepareDetails(ids: readonly number[]): Promise<void> {
  if (isSealedAccount() || isPublicPage()) return;
  try {
    const { bookmarkImport } = await import("../import/index.ts");
    bookmarkImport.prepareDetails(ids);
  } catch (error) {
    console.warn("The web pages of pasted links will be read later.", error);
  }
}

let clipboard: BookmarkClipboard | undefined;

/** The only instance of the page */
export function getBookmarkClipboard(): BookmarkClipboard {
  if (!clipboard || clipboard.isDestroyed) clipboard = new BookmarkClipboard();
  return clipboard;
}
