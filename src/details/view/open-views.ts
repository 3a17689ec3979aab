/** The open details, and what other subsystems report to all views of a link */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { publicOpenBehavior, updateLists } from "../../lists/index.ts";
import {
  account,
  followSetting,
  isOn,
  isPublicPage,
  type ReminderRecord,
  settingValue,
} from "../../server/state/index.ts";
import type { LinkDetailsActionBar } from "../form/index.ts";
import type { LinkDetails } from "./link-details.ts";

/** From their opening until they are closed */
export const openDetailsViews = new Set<LinkDetails>();

/** The details in the page that belong to the open account; with an id, only those of that link */
export function viewsOf(stackId?: number | string): LinkDetails[] {
  return [...openDetailsViews].filter(
    ({ accountHash, $linkDetails, objMenuStack }) =>
      accountHash === account.hash &&
      $linkDetails.isConnected &&
      (stackId === undefined || objMenuStack?.stack_id === Number(stackId)),
  );
}

/** Whether links open in a new tab */
export function openLinksInNewTab(): boolean {
  if (isPublicPage()) return publicOpenBehavior() === "new-tab";
  return isOn(settingValue("openLinksInNewTab"));
}

/** Whether reminders are turned on */
export function wantsReminders(): boolean {
  // On a collection's page, the visitor's setting applies.
  return isPublicPage() ? isOn(account.user?.reminders) : isOn(settingValue("reminders"));
}

/** Keeps the buttons of a form up to date with these settings. */
export function followActionSettings(bar: LinkDetailsActionBar, signal: AbortSignal): void {
  followSetting("openLinksInNewTab", () => bar.refresh(), signal);
  followSetting("reminders", () => bar.refresh(), signal);
}

/** Shows a link's tags that were changed elsewhere. The caller saves them. */
export function setOpenDetailsTags({ stack_id }: Pick<StackRecord, "stack_id">, tags: string): void {
  for (const view of viewsOf(stack_id)) view.applyValue("tags", tags);
}

/** Updates a changed link in the lists and in all open details. */
export function showRecord(record: StackRecord): void {
  updateLists(record);
  for (const view of viewsOf(record.stack_id)) view.showLoadedDetails(record);
}

/** Announces that a link's reminder was added, changed or removed. */
export function broadcastReminderChange(stackId: number | string, reminder: ReminderRecord | null): void {
  for (const view of viewsOf(stackId)) {
    view.eachPart((part, record) => part.applyReminderChange?.(view, record, reminder));
  }
}

/** Announces that a link's new address was saved. */
export function broadcastUrlChanged({ stack_id }: StackRecord): void {
  for (const view of viewsOf(stack_id)) view.eachPart((part, record) => part.handleUrlChanged?.(view, record));
}
