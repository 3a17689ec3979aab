/** The content of a reminder's alert: its bookmark, when it was due, its note, and the options for snoozing it */
import "./reminders.css";
import type { StackRecord } from "../../shared/bookmarks/index.ts";
import missingIcon from "../assets/missing-site.svg";
import { isPublicContext } from "../bookmarks/index.ts";
import { q } from "../core/q/index.ts";
import { formatDate, lang } from "../core/texts/index.ts";
import { makeElement } from "../core/ui/index.ts";
import { makeCopyButton } from "../details/form/index.ts";
import { processIcon } from "../lists/index.ts";
import { leadTimeText, SNOOZE_PRESETS } from "./alert-texts.ts";
import { BookmarkLinkLabel } from "./bookmark-link-label.ts";

/**
 * A missing bookmark or time, or an empty note, leaves out its part of the alert. The snooze
 * buttons are there in any case.
 */
export interface AlertFacts {
  bookmark: StackRecord | undefined;
  /** Unix times in seconds */
  remindAt: number | undefined;
  /**
   * Only used together with `remindAt`, to tell how long before its time the reminder was set.
   */
  created: number | undefined;
  note: string;
  /**
   * Gets the clicked button and the preset's `to`: minutes, such as 180 for "3 h", or the name of
   * a moment.
   */
  snooze(button: HTMLButtonElement, to: number | "tomorrow-am"): void;
}

export interface AlertContent {
  element: HTMLElement;
  /** Shows how long the reminder has been due. */
  sinceDue: HTMLElement | undefined;
}

export function buildAlertContent(facts: AlertFacts): AlertContent {
  const { bookmark, created, note, remindAt } = facts;
  const element = makeElement("div", "bookmarkReminder");
  if (bookmark?.nickname || bookmark?.value) element.append(bookmarkRow(bookmark));
  // Compared with undefined, so a time of 0 still gets a schedule. The element is returned empty,
  // and the caller has to fill it.
  const sinceDue = remindAt === undefined ? undefined : makeElement("dd");
  if (sinceDue) element.append(schedule(remindAt!, created, sinceDue));
  if (note) {
    const box = makeElement("div", "reminderNote");
    const text = makeElement("p", "", note);
    text.translate = false;
    box.append(makeElement("h3", "", lang("[[Note =rmanot]]")), text);
    element.append(box);
  }
  // Must come before the snooze buttons are added, because with them the element is never empty.
  if (!element.childElementCount)
    element.append(makeElement("p", "", lang("[[You have a bookmark reminder =6e1so1]]")));
  element.append(snoozeButtons(facts));
  return { element, sinceDue };
}

function bookmarkRow(bookmark: StackRecord): HTMLElement {
  const { icon = "", nickname, value } = bookmark;
  const row = makeElement("div", "reminderBookmark");
  // A bookmark without a title gets no icon either, just its link and the copy button.
  if (nickname) {
    const picture = makeElement("img", "icon");
    picture.alt = "";
    picture.src = missingIcon;
    // The row doesn't wait for the icon. If this fails, the alert still appears and the error is
    // only logged.
    processIcon(icon, picture, bookmark).catch((error: unknown) => console.warn("An icon can't be shown.", error));
    const title = makeElement("span", "menuItemTitle", nickname);
    title.translate = false;
    row.append(picture, title);
  }
  if (value) {
    // `publicCollection` only matters for script addresses, which are opened by a click handler.
    new BookmarkLinkLabel({ url: value, publicCollection: isPublicContext(bookmark) }).appendTo(row);
    row.append(makeCopyButton(() => value));
  }
  return row;
}

function schedule(remindAt: number, created: number | undefined, sinceDue: HTMLElement): HTMLElement {
  const list = makeElement("dl", "reminderSchedule");
  // An element is inserted as it is, so it must already be a `dd`. That way `sinceDue` in the list
  // is the same element that the caller gets.
  const add = (label: string, value: HTMLElement | string) => {
    const line = makeElement("div");
    line.append(makeElement("dt", "", lang(label)), typeof value === "string" ? makeElement("dd", "", value) : value);
    list.append(line);
  };
  const due = new Date(remindAt * 1000);
  // For a reminder set 5400 seconds ahead, this reads "1 hour 30 min". If `created` is later than
  // `remindAt`, it counts as 0 seconds.
  if (created !== undefined) add("[[Set for =rmaset]]", leadTimeText(remindAt - created));
  add("[[Due since =rmadue]]", sinceDue);
  add("[[Date =rmddat]]", formatDate(due, { weekday: "short", month: "short", day: "numeric", year: "numeric" }));
  add("[[Time =rmdtim]]", formatDate(due, { hour: "numeric", minute: "2-digit" }));
  return list;
}

function snoozeButtons({ snooze }: AlertFacts): HTMLElement {
  const box = makeElement("div", "reminderSnooze");
  box.append(makeElement("h3", "", lang("[[Remind me again =rmaagn]]")));
  for (const { label, to } of SNOOZE_PRESETS) {
    const button = makeElement("button", "button", lang(label));
    button.type = "button";
    q(button).captureFocus();
    button.addEventListener("click", (event) => {
      event.preventDefault();
      // Keeps the click from handlers on the elements around the button.
      event.stopPropagation();
      snooze(button, to);
    });
    box.append(button);
  }
  return box;
}
