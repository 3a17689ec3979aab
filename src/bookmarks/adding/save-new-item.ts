/** Saves a new item with its new folders, and adds all of them to the tree. */
import { assertBookmarkFields, locateStackItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { doubleEncodeURIComponent } from "../../../shared/language/index.ts";
import type { PostOf } from "../../../shared/protocol/index.ts";
import { codeOf, MAINTENANCE, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import type { AccountSaveGuard, CallAnswer } from "../../server/requests/index.ts";
import { type AddBookmarkOptions, AppState, sealPost } from "../../server/state/index.ts";
import { insertAddedItems, saveItems } from "../../server/sync/index.ts";
import { AddRefused, refusalOf } from "./add-refused.ts";
import { postedIcon } from "./new-icon.ts";
import type { NewItemTexts } from "./new-item.ts";
import { sendInTurn } from "./typed-items.ts";

export interface ItemToSave extends NewItemTexts {
  parentId: number | string;
  place: number | undefined;
  /** The new folders, outermost first */
  folderNames: readonly string[];
  description: string;
  tags: string;
  notes: string;
  icon: string | undefined;
  capturedPage: AddBookmarkOptions["capturedPage"];
  /** Keeps the title even if the web page has another one. */
  isTitled: boolean;
}

type SaveOptions = Pick<AddBookmarkOptions, "isAwaited" | "requestId" | "untilSaved">;

/**
 * The request ids of adds that got no answer, by their content. The server may have stored the item, so a second
 * attempt uses the same id, and doesn't create another item.
 */
const unanswered = new Map<string, string>();

/** Validates the texts, and encrypts them if the account is encrypted. Throws if one is too long for its field. */
export async function preparePost(item: ItemToSave) {
  const { description, folderNames, icon, isLink, isTitled, nickname, notes, parentId, place, tags, value, webFeed } =
    item;
  const { keywords = "", wordcloud = "" } = item.capturedPage ?? {};
  assertBookmarkFields({ nickname, value, description, tags, notes, keywords, wordcloud });
  for (const name of folderNames) assertBookmarkFields({ nickname: name });
  const texts = { nickname, description, tags, notes, value, keywords, wordcloud };
  const folders = Object.fromEntries(folderNames.map((name, index) => [`folder${index}`, name]));
  const { ete_index, fields } = await sealPost<string>({ ...texts, ...folders });
  const names = Object.keys(folders).map((name) => fields[name]!);
  return {
    parent_id: parentId,
    ...(place && { order_id: place }),
    ...(names.length && { folder_nickname: names[0], folder_nicknames: JSON.stringify(names) }),
    is_url: isLink ? "true" : "false",
    is_ete: ete_index ? "true" : "false",
    ...(ete_index && { ete_index }),
    // It would reveal the target of an encrypted link.
    webfeed_source: ete_index ? "" : webFeed,
    nickname: fields["nickname"]!,
    ...(isTitled && ({ titled: "true" } as const)),
    description: fields["description"]!,
    tags: fields["tags"]!,
    notes: fields["notes"]!,
    ...(await postedIcon(icon)),
    value: doubleEncodeURIComponent(fields["value"]!),
    ...(item.capturedPage && { keywords: fields["keywords"]!, wordcloud: fields["wordcloud"]! }),
  } as const;
}

type AddAnswer = CallAnswer<"new"> | CallAnswer<"new_with_folder"> | CallAnswer<"new_from_extension">;

/**
 * Saves what `preparePost` has prepared. Resolves with the records in the tree: the folders, then the item. Tells the
 * user if that fails, unless the caller does.
 */
export async function saveNewItem(
  post: Awaited<ReturnType<typeof preparePost>>,
  item: ItemToSave,
  account: AccountSaveGuard,
  options: SaveOptions = {},
): Promise<StackRecord[]> {
  const { untilSaved } = options;
  const send = () => sendAdd(post, item, account, options);
  try {
    const answer = await (untilSaved ? sendInTurn(send) : send());
    const added = addedItems(answer);
    if (added.length !== item.folderNames.length + 1 || !added.every((record) => record?.stack_id)) {
      throw new AddRefused("Folder path and bookmark creation failed.");
    }
    openTexts(answer, added, item);
    await insertAddedItems(answer);
    const tree = AppState.bookmarks.stack!;
    // Another user may have moved, changed or deleted the items in the meantime.
    const records = added.map((record) => locateStackItem(tree, record.stack_id, record.parent_id)?.item ?? record);
    if (item.protocolOmitted) records.at(-1)!.protocol_omitted = true;
    return records;
  } catch (error) {
    // Both were already reported or need no message.
    if (!untilSaved && codeOf(error) !== MAINTENANCE && codeOf(error) !== REQUEST_CANCELED) {
      const text = "[[Changes could not be saved. Please try again. =lbedits1]]";
      hard_message(lang(text), { priority: "P0", category: "bookmark-save", error });
    }
    throw error;
  }
}

/** Sends an add. A repeated add that got no answer uses the same request id. */
async function sendAdd(
  post: Awaited<ReturnType<typeof preparePost>>,
  item: ItemToSave,
  account: AccountSaveGuard,
  { isAwaited, requestId, untilSaved: isKept }: SaveOptions,
): Promise<AddAnswer> {
  // The account may have been closed before it is this item's turn.
  account.requireCurrent();
  const key = JSON.stringify([account.hash, item]);
  const request_id = requestId ?? unanswered.get(key) ?? crypto.randomUUID();
  unanswered.delete(key);
  const { folder_nicknames } = post;
  const options = { isAwaited, isKept, reportsFailure: false };
  try {
    if (item.capturedPage) return await saveItems("new_from_extension", { ...pagePostOf(post), request_id }, options);
    return await (folder_nicknames
      ? saveItems("new_with_folder", { ...post, folder_nicknames, request_id }, options)
      : saveItems("new", { ...post, request_id }, options));
  } catch (error) {
    const reason = refusalOf(error);
    if (!requestId && !(reason instanceof AddRefused)) unanswered.set(key, request_id);
    throw reason;
  }
}

/** A captured page is sent with different field names. */
function pagePostOf(post: Awaited<ReturnType<typeof preparePost>>): PostOf<"new_from_extension"> {
  const { description, ete_index, faviconBase64, faviconFormat, is_ete, keywords, nickname, order_id, parent_id } =
    post;
  return {
    ...{ parent_id, order_id, is_ete, ete_index, faviconBase64, faviconFormat },
    url: post.value,
    title: doubleEncodeURIComponent(nickname),
    text: doubleEncodeURIComponent(post.wordcloud ?? ""),
    metaDescription: doubleEncodeURIComponent(description),
    metaKeywords: doubleEncodeURIComponent(keywords ?? ""),
  };
}

function addedItems(answer: AddAnswer): StackRecord[] {
  return "folders" in answer ? [...answer.folders, answer.bookmark] : [answer];
}

/** The answer of an encrypted account contains encrypted texts, which this page already knows. */
function openTexts(answer: AddAnswer, added: readonly StackRecord[], item: ItemToSave): void {
  if (!AppState.bookmarks.key_check || !("updateSync" in answer)) return;
  const { capturedPage, description, folderNames, isLink, nickname, notes, tags, value } = item;
  const texts = [
    ...folderNames.map((name) => ({ nickname: name })),
    { nickname, description, tags, notes, ...(isLink && { value }), ...capturedPage },
  ];
  for (const event of answer.updateSync ?? []) {
    const position = added.findIndex((record) => record.stack_id === Number(event.stack_id));
    if (event.event_action !== "add" || position < 0) continue;
    event.stack = { ...added[position]!, ...texts[position], decrypted: true };
  }
}
