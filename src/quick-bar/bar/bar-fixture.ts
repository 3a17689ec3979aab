/**
 * For page tests: an account with three shortcuts and its quick bar. 91 was created from link 11, 93 is a link to
 * folder 2.
 */
import { insertItem } from "../../../shared/bookmarks/placement.ts";
import { QUICK_BAR_ID } from "../../../shared/bookmarks/stack-record.ts";
import { openLists, waitUntilStill } from "../../lists/open-lists-fixture.ts";
import { answers, leaveAccount } from "../../server/requests/account-fixture.ts";
import { folderAppLink } from "../../server/state/app-links.ts";
import type { SyncEngine } from "../../server/state/sync-types.ts";
import { item, state } from "../../server/sync/sync-fixture.ts";
import { QuickBar } from "./quick-bar.ts";

let visit = new AbortController();

export interface OpenBar {
  bar: QuickBar;
  sync: SyncEngine;
}

export async function openBar(): Promise<OpenBar> {
  const sync = await openLists([0, 1], () => {
    const { stack } = state;
    insertItem(stack, { ...item(92, QUICK_BAR_ID, 1), value: "https://example.org/92" });
    insertItem(stack, { ...item(91, QUICK_BAR_ID, 1), value: "https://example.org/11" });
    insertItem(stack, { ...item(93, QUICK_BAR_ID, 3), value: folderAppLink(2), nickname: "Costs $1" });
    Object.assign(state.settings, { quick_bar_origin: { 91: "11" }, config: { quick_bar_opened: 1 } });
    Object.assign(state, { topMenuOpen: false, settingsOpen: false });
  });
  await waitUntilStill();
  visit = new AbortController();
  return { bar: new QuickBar(visit.signal), sync };
}

export function closeBar(): void {
  answers.length = 0;
  visit.abort();
  leaveAccount();
}

/** The ids of the shortcuts, from top to bottom */
export const shortcuts = ({ items }: QuickBar) => items.list.map(({ id }) => id);

/** A shortcut's element */
export const shortcut = (id: number) => document.querySelector<HTMLElement>(`#leftBar #item_${id}`)!;

export function point(
  type: string,
  x: number,
  y = 300,
  init: PointerEventInit = {},
  target: EventTarget = document.body,
) {
  const place = { clientX: x, clientY: y, bubbles: true, cancelable: true };
  target.dispatchEvent(
    new PointerEvent(type, { ...place, isPrimary: true, pointerId: 1, pointerType: "mouse", ...init }),
  );
}

/** Presses a key on the focused element. */
export function press(key: string, init: KeyboardEventInit = {}): void {
  const event = new KeyboardEvent("keydown", { key, code: key, bubbles: true, cancelable: true, ...init });
  (document.activeElement ?? document.body).dispatchEvent(event);
}
