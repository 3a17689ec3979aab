/**
 * The actions for a bookmark's address. The buttons of a bar are fixed when it is created; the address determines which
 * of them are visible.
 */
import "./form.css";
import { isScriptUrl, openBookmarkUrl, safeBookmarkHref } from "../../bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { openAddress, openInPreferredTab, SHARE_LINES } from "../../lists/index.ts";
import { loadForButton, type SlidePanel, toggleSlidePanel } from "../panels/index.ts";
import { actionsFor, isBrowserOnlyAddress } from "./action-rules.ts";
import { detailsHooks, type SharedAddress } from "./details-hooks.ts";
import type { ActionHandler, ActionName, LinkDetailsActions } from "./types.ts";

interface Look {
  label: string;
  /** The path of its icon, and the icon's class */
  lines: string;
  iconClass: string;
}

/** In displayed order */
const LOOKS: Record<ActionName, Look> = {
  open: { label: "[[Open =dtopen]]", lines: "M7 7h10v10M7 17 17 7", iconClass: "stackOpenButtonIcon" },
  homepage: {
    label: "[[Homepage =10lvuj]]",
    lines:
      "M15 21v-8a1 1 0 0 0-1-1h-4a1 1 0 0 0-1 1v8M3 10a2 2 0 0 1 .709-1.528l7-6a2 2 0 0 1 2.582 0l7 6A2 2 0 0 1 21 10v9a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2z",
    iconClass: "stackHomeButtonIcon",
  },
  share: {
    label: "[[Share =d6a0e9]]",
    lines: SHARE_LINES,
    iconClass: "stackShareButtonIcon",
  },
  reminder: {
    label: "[[Reminder =dtremi]]",
    lines:
      "M10.268 21a2 2 0 0 0 3.464 0M3.262 15.326A1 1 0 0 0 4 17h16a1 1 0 0 0 .74-1.673C19.410 13.956 18 12.499 18 8A6 6 0 0 0 6 8c0 4.499-1.411 5.956-2.738 7.326",
    iconClass: "stackReminderButtonIcon",
  },
  wayback: {
    label: "[[Wayback =7dhezy]]",
    lines: "M3 12a9 9 0 1 0 9-9 9.750 9.750 0 0 0-6.740 2.740L3 8M3 3v5h5M12 7v5l4 2",
    iconClass: "stackWaybackButtonIcon",
  },
};

/** Followed by an address, shows its archived versions. */
const ARCHIVE = "https://web.archive.org/web/";
const SELECTED = "selected";

/** One per page, whichever bar has opened it */
let sharePanel: SlidePanel<[SharedAddress]> | undefined;

export class LinkDetailsActionBar {
  /** The row of the details that contains the bar. Slide panels open below it. */
  readonly $root = makeElement("div", "linkDetailsRow linkDetailsActions");
  readonly $bar = makeElement("div", "linkDetailsBar topLinkButtonsBar");
  readonly #warning = makeElement("p", "browserAddressWarning");
  readonly #options: LinkDetailsActions;
  readonly #buttons = new Map<ActionName, HTMLAnchorElement>();
  #url = "";

  constructor(options: LinkDetailsActions = {}) {
    this.#options = options;
    this.#warning.textContent = lang("[[Browsers open this address only when you paste it there yourself. =dtbrow]]");
    this.$root.append(this.#warning, this.$bar);
    for (const name of Object.keys(LOOKS) as ActionName[]) {
      const isAvailable = name !== "share" || this.#handler(name) || detailsHooks.loadSharePanel;
      if (isAvailable && options[name] !== false) this.#makeButton(name);
    }
    this.refresh(options.url ?? "");
  }

  /** Null if the bar doesn't have this button */
  button(name: ActionName): HTMLAnchorElement | null {
    return this.#buttons.get(name) ?? null;
  }

  /** Updates the buttons' links and their visibility for an address. */
  refresh(url = this.#url): this {
    this.#url = url;
    const link = this.#options.getFolderLink?.(url);
    const actions = actionsFor(url, Boolean(link));
    this.#warning.classList.toggle("hidden", !isBrowserOnlyAddress(url));
    this.$bar.classList.toggle("hidden", isBrowserOnlyAddress(url));
    for (const [name, button] of this.#buttons) {
      const isWanted = name !== "reminder" || this.#options.wantsReminders?.() !== false;
      button.classList.toggle("hidden", !actions.has(name) || !isWanted);
    }

    const open = this.button("open");
    if (!open) return this;
    open.href = safeBookmarkHref(url) || "#";
    if (this.#options.openInNewTab?.() && !link) open.target = "_blank";
    else open.removeAttribute("target");
    this.#nameButton(open, link && !link.item ? lang("[[Open folder =3c1b40]]") : lang(LOOKS.open.label));
    return this;
  }

  /** Shows whether there is a reminder. */
  setReminderSelected(isSelected: boolean): this {
    this.button("reminder")?.classList.toggle(SELECTED, isSelected);
    return this;
  }

  /** Whether the panel for sharing is open, opened from here or elsewhere */
  hasOpenPanel(): boolean {
    return sharePanel?.isOpen === true;
  }

  /** Adds another button at the end. */
  appendToBar<Part extends Element>(element: Part): Part {
    this.$bar.append(element);
    return element;
  }

  /** Closes the panel for sharing if it was opened from within the element; without an element, always. */
  destroy(element?: Element): void {
    if (element && !element.contains(sharePanel?.parentEl ?? null)) return;
    sharePanel?.template?.remove();
    sharePanel?.destroy();
  }

  #handler(name: ActionName): ActionHandler | undefined {
    const { onHomepage, onOpen, onReminder, onShare, onWayback } = this.#options;
    return { homepage: onHomepage, open: onOpen, reminder: onReminder, share: onShare, wayback: onWayback }[name];
  }

  #makeButton(name: ActionName): void {
    const { compact, openId } = this.#options;
    const { iconClass, label, lines } = LOOKS[name];
    const button = makeElement("a", "button norouter");
    button.href = "#";
    button.append(makeGlyph(lines, iconClass));
    if (name === "open") {
      if (openId !== false) button.id = "openLink";
      button.rel = "nofollow noopener noreferrer";
    }
    if (name === "open" && !compact) {
      button.classList.add("primary");
      button.append(makeElement("span"));
    } else button.classList.add("iconButton", "basic-tooltip");
    if (compact) button.classList.add("small");
    this.#nameButton(button, lang(label));
    q(button).captureFocus();
    button.addEventListener("click", (event) => this.#act(name, event));
    this.$bar.append(button);
    this.#buttons.set(name, button);
  }

  #nameButton(button: HTMLElement, name: string): void {
    const words = button.querySelector("span");
    if (words) words.textContent = name;
    else button.dataset["title"] = name;
    button.ariaLabel = name;
  }

  #act(name: ActionName, event: MouseEvent): void {
    event.preventDefault();
    const handler = this.#handler(name);
    // Clicking "Open" should also reach the surrounding panel.
    if (handler || name !== "open") event.stopPropagation();
    // Ignore the second click of a double click.
    if (event.detail === 2) return;
    if (handler) handler(event, this);
    else if (name === "open") void this.#open(event);
    else if (name === "homepage") void openAddress(new URL(this.#url).origin);
    else if (name === "wayback") void openAddress(ARCHIVE + this.#url);
    else if (name === "share") void this.#share();
  }

  async #open({ ctrlKey, metaKey, shiftKey }: MouseEvent): Promise<void> {
    const { getFolderLink, onOpenFolder, publicCollection } = this.#options;
    const url = this.#url;
    if (getFolderLink?.(url)) onOpenFolder?.(url);
    else if (isScriptUrl(url)) await openBookmarkUrl(url, { publicCollection: publicCollection === true });
    // As for any link, these keys open a new tab.
    else if (ctrlKey || metaKey || shiftKey) await openAddress(url);
    else await openInPreferredTab(url);
  }

  async #share(): Promise<void> {
    const { getTitle, title = "" } = this.#options;
    const button = this.button("share")!;
    if (button.ariaBusy) return;
    sharePanel ??= await loadForButton(button, detailsHooks.loadSharePanel!);
    if (!sharePanel || !button.isConnected) return;
    await toggleSlidePanel(button, sharePanel, [{ url: this.#url, title: getTitle?.() ?? title }]);
  }
}
