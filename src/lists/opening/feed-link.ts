/**
 * A link that leads to a public collection opens like a folder: its items are loaded into the tree below it. They are
 * somebody else's, so nothing can be added or changed there.
 */

import {
  childrenInOrder,
  FOLDER,
  insertItem,
  isPublicItem,
  LINK,
  locateStackItem,
  type StackEntry,
  type StackRecord,
} from "../../../shared/bookmarks/index.ts";
import { isYes, type LinkedCollection } from "../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { callProcedure, createReadGuard, isRefused } from "../../server/requests/index.ts";
import { AppState, account } from "../../server/state/index.ts";
import { rowsOfItem } from "../panels/panels.ts";
import { makeItem } from "../rows/row.ts";

/**
 * Loads the collection behind a link. Answers whether the link is a folder now. When it isn't, the user knows why, or has
 * changed their mind.
 */
export async function loadCollection(record: StackRecord, row: HTMLElement): Promise<boolean> {
  const name = record.webfeed_source ?? "";
  const guard = createReadGuard();
  const fail = (reason: string) => {
    row.classList.add("failed");
    showHardMessage(lang(reason));
    return false;
  };
  row.classList.remove("failed");
  row.ariaBusy = "true";
  try {
    let answer: LinkedCollection | undefined = await callProcedure("web_feed_load", { name }, { url: account.url() });
    if (isYes(answer.password_required)) answer = await askForPassword(name);
    guard.requireCurrent();
    // It is closed, or gone for good: no later try helps.
    if (answer?.error) return fail(answer.error);
    return answer !== undefined && putBelow(record, answer);
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return false;
    console.warn("A public collection could not be loaded.", error);
    return fail("[[This Collection could not be loaded. Please try again later. =lstcol]]");
  } finally {
    row.ariaBusy = null;
  }
}

/** Asks until the password is right. Resolves with nothing when the user gives up. */
function askForPassword(name: string): Promise<LinkedCollection | undefined> {
  return new Promise((resolve, reject) => {
    const message = lang("[[This Collection requires a password before it can be viewed. =paf8k2k]]");
    q("body").prompt(message, {
      title: lang("[[Password required =mgpwrq]]"),
      type: "password",
      buttons: [
        [lang("[[Cancel =b4995d]]"), () => resolve(undefined), "close", "cancel", "dark"],
        [
          lang("[[View collection =mgpwgo]]"),
          async (dialog) => {
            try {
              const password = String(dialog.val);
              const { data, failure } = await callProcedure(
                "web_feed_password",
                { name, password },
                { url: account.url() },
              );
              if (data) {
                resolve(data);
                dialog.close();
              } else dialog.textInput?.info(lang(failure || "[[This is not the right password. =mgpwrg]]"));
            } catch (error) {
              reject(error);
              dialog.close();
            }
          },
          "submit",
        ],
      ],
    });
  });
}

/**
 * Makes a folder of the link. A collection whose folder is in the tree already is shown there: it is the account's own, lies in another
 * collection, or belongs to a second link.
 */
function putBelow(record: StackRecord, answer: LinkedCollection): boolean {
  const { parent_stack, stack } = answer;
  if (isRefused(answer) || !stack || parent_stack === undefined) throw new Error("No collection came.");
  const tree = account.stack;
  const top = Number(parent_stack);
  const folder = locateStackItem(tree, top)?.item ?? secondLink(record, Object.keys(stack[top] ?? {}));
  if (folder) {
    void account.proc.search.openStack!(folder, true);
    return false;
  }
  const around = linkAbove(record);
  const others = new Set<StackRecord>();
  for (const parentId of Object.keys(stack).map(Number)) {
    const items = Object.values<StackEntry>(stack[parentId]!).map((entry) => entry[0]);
    for (const item of items.toSorted((one, other) => one.order_id - other.order_id)) {
      AppState.security!.normalizeIncomingStack(item);
      const known = locateStackItem(tree, item.stack_id)?.item;
      const other = known && linkAbove(known);
      if (known && (!other || other === around)) continue;
      if (other) others.add(other);
      const parent_id = parentId === top ? record.stack_id : parentId;
      insertItem(tree, Object.assign(known ?? item, item, { parent_id, webfeed: true }), "end");
    }
  }
  record.is_url = FOLDER;
  others.delete(record);
  for (const other of others) close(other);
  return true;
}

/** The link of the account below which an item of somebody else lies; nothing for the account's own items. */
function linkAbove(record: StackRecord): StackRecord | undefined {
  let item: StackRecord | undefined = record;
  while (item && isPublicItem(item)) item = locateStackItem(account.stack, item.parent_id)?.item;
  return item === record ? undefined : item;
}

/** Another link to the same collection, with these items below it. */
function secondLink({ webfeed_source }: StackRecord, ids: readonly string[]): StackRecord | undefined {
  const folders = ids.map((id) => locateStackItem(account.stack, locateStackItem(account.stack, id)?.parentId ?? 0));
  return folders.find((found) => found?.item.webfeed_source === webfeed_source)?.item;
}

/**
 * Makes a link again of one whose items have come anew with another collection, which holds them as well: each item has one place in
 * the tree. The next click on the link leads there.
 */
function close(link: StackRecord): void {
  for (const { stack_id } of [...childrenInOrder(account.stack, link.stack_id)]) {
    account.stackMenu!.deepRemoveStack(link.stack_id, stack_id);
  }
  link.is_url = LINK;
  for (const row of rowsOfItem(link.stack_id)) row.replaceWith(makeItem(link));
}
