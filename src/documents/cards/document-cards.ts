/**
 * The bookmarks in an open document: their cards, which follow the account's tree, the references copied with them, and
 * choosing another bookmark. The document's controller creates an instance, and the editor calls it for every card that
 * it renders.
 */
import { isPublicItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { reportError } from "../../core/error-reports/index.ts";
import { lang } from "../../core/texts/index.ts";
import { folderPanels, goToItem, multiSelect, panelId } from "../../lists/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import type { BookmarkClipboardBlock, ClipboardBookmark } from "../editor/index.ts";
import type { DocumentBookmarkBlock, DocumentBookmarkSection } from "../model/index.ts";
import type { DocumentCards, DocumentCardsOptions } from "../store/index.ts";
import { type CardContent, DocumentBookmarkCard } from "./bookmark-card.ts";
import { BookmarkPicker } from "./bookmark-picker.ts";
import { bookmarkBelow, collectionOf, itemsBelow } from "./scope.ts";

/**
 * A card's bookmark is looked up in the account's tree each time it is needed, so one that was
 * deleted or moved away is noticed at the next use. Once the document is no longer current,
 * lookups find nothing and cards keep what they show.
 */
export class DocumentBookmarkCards implements DocumentCards {
  readonly cards = new Map<Element, DocumentBookmarkCard>();
  readonly #options: DocumentCardsOptions;
  readonly #ended = new AbortController();
  readonly #visibility: IntersectionObserver;
  #picker: BookmarkPicker | undefined;

  constructor(options: DocumentCardsOptions) {
    this.#options = options;
    // Calls show on a card once, when it first comes into view. The observer also reports elements
    // that are out of view when it starts watching them, so those entries are skipped.
    this.#visibility = new IntersectionObserver((entries) => {
      for (const { isIntersecting, target } of entries) {
        if (!isIntersecting) continue;
        this.#visibility.unobserve(target);
        if (options.isCurrent()) this.cards.get(target)?.show();
      }
    });
    // An open picker reloads too, and closes itself if there is no longer a folder to search.
    const follow = () => {
      for (const card of this.cards.values()) this.update(card);
      this.#picker?.reload();
    };
    window.addEventListener("dovenix-bookmark-tree-change", follow, { signal: this.#ended.signal });
  }

  /**
   * An element keeps its card when it is rendered again, and only a change that matters to the
   * card leads to an update.
   */
  renderCard(element: HTMLElement, section: DocumentBookmarkSection, remove: (() => void) | null): void {
    let card = this.cards.get(element);
    if (card) {
      const old = card.section;
      const isSame = old.bookmarkId === section.bookmarkId && old.title === section.title && old.url === section.url;
      card.section = section;
      // The negations compare whether removal is possible, not which function does it.
      if (isSame && !card.remove === !remove) return;
      // A question that is still open was about the previous content and must not confirm the
      // removal of the new one.
      card.cancelRemoval();
      card.remove = remove;
    } else {
      // The callbacks read the section when they run, so they use the bookmark of the latest
      // rendering. After release the map no longer holds the card, which makes it count as
      // outdated even while the document stays open.
      const made: DocumentBookmarkCard = new DocumentBookmarkCard(element, section, remove, {
        isCurrent: () => this.#options.isCurrent() && this.cards.get(element) === made,
        locate: () => this.#locate(made.section.bookmarkId),
        select: () => this.#select(made.section.bookmarkId),
      });
      card = made;
      this.cards.set(element, card);
      this.#visibility.observe(element);
    }
    this.update(card);
  }

  /** Updates a card with the current data of its bookmark. */
  update(card: DocumentBookmarkCard): void {
    if (!this.#options.isCurrent()) return;
    const { bookmarkId } = card.section;
    this.#seal(card, bookmarkId);
    const live = this.#find(bookmarkId);
    const isPublic = isPublicPage();
    const content: CardContent = {
      live,
      canSelect: live !== undefined && !isPublic && !isPublicItem(live),
      isPublicLink: isPublic || !live || isPublicItem(this.#options.stack),
    };
    card.update(content);
  }

  /**
   * The map keeps a card alive and updated at every tree change until its element is released or
   * everything is destroyed.
   */
  release(element: HTMLElement): void {
    this.cards.get(element)?.cancelRemoval();
    this.#visibility.unobserve(element);
    this.cards.delete(element);
  }

  clipboardBlock(element: HTMLElement, { bookmarkId, title, url }: DocumentBookmarkSection): BookmarkClipboardBlock {
    // Live data goes before stored data, and a live bookmark without a name is copied with its
    // address as the title.
    const live = this.#find(bookmarkId);
    // This can be a promise while the id is being sealed, and is undefined without a seal or after
    // a failure.
    const reference = this.cards.get(element)?.reference;
    return {
      type: "bookmark",
      title: live ? live.nickname || live.value : title,
      url: live?.value ?? url,
      ...(reference !== undefined && { reference }),
    };
  }

  /**
   * Returns null if the document has no seal, the pasted bookmark has no address, or the reference
   * can't be opened with this document's seal.
   */
  async resolveClipboardReference(
    reference: string,
    { title, url }: ClipboardBookmark,
  ): Promise<DocumentBookmarkBlock | null> {
    const { isCurrent, seal } = this.#options;
    const bookmarkId = seal && url ? await seal.open(reference) : null;
    // Asked after the wait, during which the document may have stopped being current.
    return bookmarkId !== null && url && isCurrent() ? { type: "bookmark", bookmarkId, title, url } : null;
  }

  chooseBookmark(
    anchor: HTMLElement,
    onChoose: (block: DocumentBookmarkBlock) => void,
    onClose: () => void,
  ): HTMLElement | undefined {
    if (!this.#options.isCurrent()) return undefined;
    // Only one picker is open at a time, and the old one reports its closing before the new one is
    // built.
    this.closePicker();
    const picker: BookmarkPicker = new BookmarkPicker({
      anchor,
      labels: {
        choose: lang("[[Choose a bookmark =tedbch]]"),
        search: lang("[[Search bookmarks, or type / for folders =tedbsr]]"),
        empty: lang("[[Nothing found =tedbnf]]"),
        untitled: lang("[[Untitled =tedoc2]]"),
        cancel: lang("[[Cancel =b4995d]]"),
      },
      // Asked again at every reload, so the picker also follows a change of the root folder.
      source: () => {
        const root = this.#options.isCurrent() ? this.#root() : undefined;
        // The comparison is with undefined because a folder id of 0 would be falsy as well.
        return root === undefined ? undefined : { items: itemsBelow(account.stack, root), root };
      },
      onSelect: (id) => {
        // The list may be older than the tree, so the bookmark is looked up again. Returning false
        // makes the picker reload.
        const live = this.#find(id);
        if (!live) return false;
        // The picker is gone and onClose has run before onChoose receives the block.
        picker.close();
        onChoose({ type: "bookmark", bookmarkId: id, title: live.nickname, url: live.value });
        return true;
      },
      onClose: () => {
        if (this.#picker === picker) this.#picker = undefined;
        onClose();
      },
    });
    this.#picker = picker;
    return picker.element;
  }

  /**
   * Unlike cancelling in the picker, this doesn't move the focus to the anchor.
   */
  closePicker(): void {
    this.#picker?.close();
  }

  destroy(): void {
    this.closePicker();
    // A removal button that is asking for confirmation has a listener on the window until the
    // question is withdrawn.
    for (const card of this.cards.values()) card.cancelRemoval();
    this.#visibility.disconnect();
    this.#ended.abort();
    this.cards.clear();
  }

  /**
   * The folder whose bookmarks can be used: that of the first list, or the public collection that contains the document
   */
  #root(): number | undefined {
    const { stack } = this.#options;
    if (isPublicItem(stack) && !isPublicPage()) return collectionOf(account.stack, stack);
    // Without an open folder list there is no root, and then no bookmark is found.
    const [first] = folderPanels();
    return first && panelId(first);
  }

  /**
   * Gives undefined for a bookmark that is deleted, outside the root, or separated from it by a
   * folder that isn't plain. Callers then use the stored data or do nothing.
   */
  #find(id: number): StackRecord | undefined {
    const root = this.#options.isCurrent() ? this.#root() : undefined;
    return root === undefined ? undefined : bookmarkBelow(account.stack, root, id);
  }

  /** Copies contain a bookmark's id only in encrypted form. */
  #seal(card: DocumentBookmarkCard, id: number): void {
    const { seal } = this.#options;
    // Updates come with every tree change, but an id needs sealing only once per card. It is noted
    // before the work starts, so updates in the meantime don't start it again.
    if (!seal || card.sealedId === id) return;
    card.sealedId = id;
    // A failure becomes undefined, so code that waits for the reference never meets a rejection.
    const sealing = seal.seal(id).catch((error: unknown) => {
      console.warn("A document's bookmark can't be copied.", error);
      return undefined;
    });
    // Until the result is there, the promise serves as the reference, so an early copy can wait
    // for it.
    card.reference = sealing;
    // If the card changes from bookmark 3 to 5 in the meantime, sealedId is 5 and the late result
    // for 3 is dropped.
    void sealing.then((reference) => {
      if (card.sealedId === id) card.reference = reference;
    });
  }

  #locate(id: number): void {
    // Looked up before leaving fullscreen, so a bookmark that is gone changes nothing on the page.
    const live = this.#find(id);
    if (!live) return;
    const { isCurrent, leaveFullscreen } = this.#options;
    leaveFullscreen();
    goToItem(live, isCurrent).catch(reportError);
  }

  #select(id: number): void {
    const live = this.#find(id);
    // Repeats the conditions of canSelect, because the tree may have changed since the card's last
    // update.
    if (live && !isPublicPage() && !isPublicItem(live)) multiSelect(live.parent_id, live.stack_id, true);
  }
}
