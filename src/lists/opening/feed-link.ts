/**
 * A link to a public collection opens like a folder: its items are loaded into the tree below it. They belong to
 * somebody else, so they can't be changed, and nothing can be added.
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
 * Loads the collection that a link leads to. Resolves with whether the link is a folder now. If not, the user has been
 * told why, or has canceled.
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
    // The collection is private or deleted, so there is no point in trying again.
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

/** Asks for the password until it is right. Resolves with undefined if the user gives up. */
function askForPassword(name: string): Promise<LinkedCollection | undefined> {
  return new Promise((resolve, reject) => {
    const message = lang("[[This Collection requires a password before it can be viewed. =paf8k2k]]");
    q("body").prompt(message, {
      title: lang("[[Password required =mgpwrq]]"),
      type: "password",
      buttons: [
        [lang("[[Cancel =b4995d]]"), () => resolve(undefined), "close", "cancel", "dark"],
        [
          lang("[[View Collection =mgpwgo]]"),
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
              } else
                dialog.textInput?.smartFocus().info(lang(failure || "[[This is not the right password. =mgpwrg]]"));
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
 * Turns the link into a folder. If the collection's folder is already in the tree, opens it there instead: it may be
 * the account's own, part of another collection, or below another link to the same one.
 */
function putBelow(record: StackRecord, answer: LinkedCollection): boolean {
  const { parent_stack, stack } = answer;
  if (isRefused(answer) || !stack || parent_stack === undefined)
    throw new Error("The response contains no collection.");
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

/** The link in the account under which somebody else's item was loaded; nothing for the account's own items. */
function linkAbove(record: StackRecord): StackRecord | undefined {
  let item: StackRecord | undefined = record;
  while (item && isPublicItem(item)) item = locateStackItem(account.stack, item.parent_id)?.item;
  return item === record ? undefined : item;
}

/** Another link to the same collection under which these items were loaded. */
function secondLink({ webfeed_source }: StackRecord, ids: readonly string[]): StackRecord | undefined {
  const folders = ids.map((id) => locateStackItem(account.stack, locateStackItem(account.stack, id)?.parentId ?? 0));
  return folders.find((found) => found?.item.webfeed_source === webfeed_source)?.item;
}

/**
 * Turns a folder back into a link, because its items were loaded again as part of another collection: each item can be
 * only once in the tree. The next click on the link leads there.
 */
function close(link: StackRecord): void {
  for (const { stack_id } of [...childrenInOrder(account.stack, link.stack_id)]) {
    account.stackMenu!.deepRemoveStack(link.stack_id, stack_id);
  }
  link.is_url = LINK;
  for (const row of rowsOfItem(link.stack_id)) row.replaceWith(makeItem(link));
}
