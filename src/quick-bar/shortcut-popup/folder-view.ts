/** The popup of a folder's shortcut: its title, its picture, and a preview of its content */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import { chooseIcon } from "../../details/view/index.ts";
import { applyIconWithFallback, renderFolderPreview } from "../../folders/preview/index.ts";
import { titleOf } from "../../lists/index.ts";
import { account, isKioskMode } from "../../server/state/index.ts";
import type { QuickBarItem } from "../bar/bar-items.ts";
import { folderOf, lettersOf, shortcutFeedImage } from "../bar/shortcut-look.ts";

export interface FolderViewOptions {
  onBookmark(record: StackRecord): void;
  onKeyword(term: string): void;
  onIconChange(): void;
}

export class FolderView {
  readonly #button = makeElement("button", "linkDetailsIcon hasIcon quick-bar-folder-icon captureFocus basic-tooltip");
  readonly #item: QuickBarItem;
  readonly #options: FolderViewOptions;
  #shownIcon = "";

  /** Fills the popup's body. */
  constructor(body: HTMLElement, item: QuickBarItem, popup: AbortSignal, options: FolderViewOptions) {
    this.#item = item;
    this.#options = options;
    const folder = folderOf(this.#record)!;
    body.classList.add("quick-bar-folder");
    body.dataset["folderId"] = String(folder.id);
    const header = makeElement("header", "quick-bar-folder-header");
    const title = makeElement("h2", "", titleOf(this.#record));
    title.translate = false;
    const name = lang("[[Choose an icon =dticon]]");
    this.#button.type = "button";
    this.#button.ariaLabel = this.#button.dataset["title"] = name;
    this.#button.addEventListener("click", () => void this.#chooseIcon());
    header.append(this.#button, title);
    body.append(header);
    this.refreshFolderIcon();

    if (!folder.record) {
      body.append(makeElement("p", "folderPreviewEmpty", lang("[[This folder no longer exists. =qbgone]]")));
      return;
    }
    const { onBookmark, onKeyword } = options;
    const preview = makeElement("div", "folderPreview");
    body.append(preview);
    const look = { stacks: account.stack, folderId: folder.id, iconRenderer: account, onBookmark, onKeyword };
    const stopPreview = renderFolderPreview(preview, look);
    if (stopPreview) popup.addEventListener("abort", stopPreview);
  }

  get #record(): StackRecord {
    return this.#item.stack!;
  }

  refreshFolderIcon(): void {
    const record = this.#record;
    const folder = folderOf(record)?.record;
    this.#button.disabled = !folder || isKioskMode() || account.layout !== "user";
    const feedImage = shortcutFeedImage(record, folder);
    const icon = feedImage || record.icon;
    const shown = JSON.stringify([icon, record.ete_index, titleOf(record)]);
    if (this.#shownIcon === shown) return;
    this.#shownIcon = shown;
    const picture = icon
      ? makeElement("span", "icon")
      : makeElement("span", "quick-bar-letters", lettersOf(titleOf(record)));
    picture.ariaHidden = "true";
    this.#button.replaceChildren(picture);
    if (icon) void applyIconWithFallback(account, icon, picture, feedImage ? undefined : record);
  }

  async #chooseIcon(): Promise<void> {
    const record = this.#record;
    const { value } = record;
    try {
      await chooseIcon(record, () => {});
    } catch (error) {
      // The request functions have already shown the error.
      if (codeOf(error) !== REQUEST_CANCELED) console.error("A folder's icon could not be stored.", error);
      return;
    }
    // The shortcut may lead elsewhere by now.
    if (record.value === value) this.#options.onIconChange();
  }
}
