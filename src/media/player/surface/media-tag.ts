/** The tag that the button in the player's bar adds to the current bookmark or removes from it */
import {
  appendTag,
  EMOJI_TAGS,
  type EmojiTag,
  isPublicItem,
  type StackRecord,
  tokenizeTags,
  validateBookmarkField,
} from "../../../../shared/bookmarks/index.ts";
import { ENCRYPTION_CHANGED } from "../../../../shared/protocol/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../../core/errors/index.ts";
import type { TextField } from "../../../core/focus/index.ts";
import { q } from "../../../core/q/index.ts";
import { showRecord, viewsOf } from "../../../details/view/index.ts";
import { createReadGuard, ProcedureError } from "../../../server/requests/index.ts";
import { account, canEditItems } from "../../../server/state/index.ts";

/** Emoji can be written with or without it. Both are the same tag. */
const VARIATION = /\uFE0F/g;
const SEPARATORS_BEFORE = /^[\s,|;]+/;
const SEPARATORS_AFTER = /[\s,|;]+$/;

const plain = (text: string) => text.replace(VARIATION, "");

/** Whether the user may edit this bookmark here: its texts must be decrypted, and it must belong to the account. */
export function isEditableItem(item: StackRecord): boolean {
  const isOpen = !item.ete_index || item.decrypted === true;
  return Boolean(item.stack_id) && isOpen && !isPublicItem(item) && canEditItems();
}

/** Whether the open account allows tagging this bookmark from the player */
export function canTagMediaItem(item: StackRecord): boolean {
  return account.layout === "user" && isEditableItem(item);
}

function tokensOf(text: string, emoji: string) {
  return tokenizeTags(text).filter(({ value }) => plain(value) === plain(emoji));
}

export function hasMediaTag({ tags }: Pick<StackRecord, "tags">, tag: EmojiTag): boolean {
  return tokensOf(tags ?? "", EMOJI_TAGS[tag]).length > 0;
}

/** Adds the emoji to the tags or removes it. The rest of the text doesn't change. */
export function toggleTagText(text: string, emoji: string): string {
  const tokens = tokensOf(text, emoji);
  if (!tokens.length) {
    const { value } = appendTag(text, emoji);
    return value.includes(text.trim()) ? value : `${emoji} ${text}`;
  }
  return tokens.reduceRight((rest, { end, start }) => {
    const before = rest.slice(0, start);
    const after = rest.slice(end).replace(SEPARATORS_BEFORE, "");
    return after ? before + after : before.replace(SEPARATORS_AFTER, "");
  }, text);
}

/** The fields of bookmarks whose details are closed, while they contain unsaved changes */
const closedFields = new Map<number, TextField>();

/** The field for the tags: the one in the open details, preserving unsaved text, or else an invisible one */
function fieldOf({ parent_id, stack_id, tags }: StackRecord): TextField {
  const view = viewsOf(stack_id).find(({ isEditable }) => isEditable);
  if (view) return view.linkDetailsFields.input("tags");
  const waiting = closedFields.get(stack_id);
  if (waiting?._stackUpdateIsUnsaved?.() && waiting.value === tags) return waiting;
  const field = document.createElement("textarea");
  Object.assign(field, { name: "tags", value: tags ?? "" });
  q(field).attr("stack_id", stack_id).attr("parent_id", parent_id).stackUpdate();
  closedFields.set(stack_id, field);
  return field;
}

function write(field: TextField, text: string): void {
  const { selectionEnd, selectionStart } = field;
  field.value = text;
  // Keeps the caret in place if the user is typing there.
  if (document.activeElement === field) field.setSelectionRange(selectionStart, selectionEnd);
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
}

/** Whether the server will never accept the change. After any other error, it is sent again automatically. */
function isRefusal(error: unknown): boolean {
  const code = codeOf(error);
  if (code === REQUEST_CANCELED || code === ENCRYPTION_CHANGED) return false;
  return !(error instanceof ProcedureError) || error.isFinal;
}

/**
 * Adds the tag to the bookmark or removes it, and resolves when that has been saved. Throws if there isn't enough room
 * for it. `onChange` is called immediately, and again after a refusal, when the bookmark has its old tags and the user
 * has been told.
 */
export async function toggleMediaTag(item: StackRecord, tag: EmojiTag, onChange: () => void): Promise<void> {
  if (!canTagMediaItem(item) || !Object.hasOwn(EMOJI_TAGS, tag)) return;
  const emoji = EMOJI_TAGS[tag];
  const guard = createReadGuard();
  const field = fieldOf(item);
  const text = toggleTagText(field.value, emoji);
  const problem = validateBookmarkField("tags", text);
  if (problem) throw new Error(problem);

  const show = () => {
    item.tags = field.value;
    showRecord(item);
    onChange();
  };
  const isTagged = hasMediaTag({ tags: text }, tag);
  write(field, text);
  show();
  try {
    await field._stackUpdateFlush?.();
  } catch (error) {
    const isStill = hasMediaTag({ tags: field.value }, tag) === isTagged;
    if (!isRefusal(error) || !guard.isCurrent() || !isStill) return;
    // Other unsaved text in the field is preserved.
    write(field, toggleTagText(field.value, emoji));
    show();
  } finally {
    if (closedFields.get(item.stack_id) === field && !field._stackUpdateIsUnsaved?.()) {
      closedFields.delete(item.stack_id);
    }
  }
}
