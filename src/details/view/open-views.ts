/** The details that are open, and what other subsystems tell all those that show a link. */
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

/** From their opening until they end. */
export const openDetailsViews = new Set<LinkDetails>();

/** The details in the page that belong to the open account; with an id, those of that link. */
export function viewsOf(stackId?: number | string): LinkDetails[] {
  return [...openDetailsViews].filter(
    ({ accountHash, $linkDetails, objMenuStack }) =>
      accountHash === account.hash &&
      $linkDetails.isConnected &&
      (stackId === undefined || objMenuStack?.stack_id === Number(stackId)),
  );
}

/** Whether links open in a new tab. */
export function openLinksInNewTab(): boolean {
  if (isPublicPage()) return publicOpenBehavior() === "new-tab";
  return isOn(settingValue("openLinksInNewTab"));
}

/** Whether the account wants to be reminded of anything. */
export function wantsReminders(): boolean {
  // Those of a collection's page are its visitor's.
  return isPublicPage() ? isOn(account.user?.reminders) : isOn(settingValue("reminders"));
}

/** Keeps the buttons of a form in step with these choices. */
export function followActionSettings(bar: LinkDetailsActionBar, signal: AbortSignal): void {
  followSetting("openLinksInNewTab", () => bar.refresh(), signal);
  followSetting("reminders", () => bar.refresh(), signal);
}

/** Shows the tags that somebody has given a link elsewhere. The caller saves them. */
export function setOpenDetailsTags({ stack_id }: Pick<StackRecord, "stack_id">, tags: string): void {
  for (const view of viewsOf(stack_id)) view.takeValue("tags", tags);
}

/** Shows a changed link in the lists and in all details that show it. */
export function showRecord(record: StackRecord): void {
  updateLists(record);
  for (const view of viewsOf(record.stack_id)) view.showLoadedDetails(record);
}

/** Tells the details of a link that it has a reminder, another one, or none any more. */
export function broadcastReminderChange(stackId: number | string, reminder: ReminderRecord | null): void {
  for (const view of viewsOf(stackId)) {
    view.eachPart((part, record) => part.applyReminderChange?.(view, record, reminder));
  }
}

/** Tells the details of a link that its new address is saved. */
export function broadcastUrlChanged({ stack_id }: StackRecord): void {
  for (const view of viewsOf(stack_id)) view.eachPart((part, record) => part.handleUrlChanged?.(view, record));
}
