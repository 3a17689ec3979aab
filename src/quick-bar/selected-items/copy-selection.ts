/** Copies selected items to a position in the lists, where placeholders are shown until the copies are there. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { childrenInOrder } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { hard_message, showSoftMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill } from "../../core/ui/index.ts";
import { titleOf } from "../../lists/index.ts";
import { createReadGuard, WriteRefused } from "../../server/requests/index.ts";
import { account, type PlaceholderRow } from "../../server/state/index.ts";
import { type Destination, placeIn } from "../../server/sync/index.ts";
import { copyItems } from "../copying/copy-items.ts";

/** The placeholders appear one after the other, at this interval in milliseconds, for at most half a second. */
const APART = 25;
const MAX_LOADERS = 20;
/** After this time, a message says that it takes long. In milliseconds */
const TIMEOUT = 30_000;
const READING_TIME = 10_000;

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Resolves when the copies are in the lists, or the user was told why they aren't. */
export async function copySelection(
  records: readonly StackRecord[],
  destination: Destination,
  onPlaced?: () => unknown,
): Promise<void> {
  const visit = createReadGuard();
  const place = placeIn(childrenInOrder(account.stack, destination.parent_id), destination);
  const inOrder = records.toSorted((one, other) => one.parent_id - other.parent_id || one.order_id - other.order_id);
  const loaders: PlaceholderRow[] = [];
  const finish = () => {
    for (const loader of loaders.splice(0)) loader.remove();
  };
  let watchdog: ReturnType<typeof setTimeout> | undefined;
  try {
    for (const record of inOrder.slice(0, MAX_LOADERS)) {
      const loader = account.stackMenu?.addPlaceholderRow?.(destination.parent_id, place, titleOf(record));
      if (loader) loaders.push(loader);
      await pause(APART);
      if (!visit.isCurrent()) return;
    }
    watchdog = setTimeout(() => {
      finish();
      if (!visit.isCurrent()) return;
      const text = "[[Copy is taking longer than expected. Please retry if items do not appear. =d6a09f]]";
      showSoftMessage(lang(text), undefined, READING_TIME);
    }, TIMEOUT);
    const copies = await copyItems(records, destination, { onCopied: finish });
    if (copies.length) onPlaced?.();
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED || !visit.isCurrent()) return;
    console.error("Selected items could not be copied.", error);
    hard_message(failureText(error), { priority: "P0", category: "bookmark-save", error });
  } finally {
    clearTimeout(watchdog);
    finish();
  }
}

function failureText(error: unknown): string {
  const reason = error instanceof WriteRefused ? error.answer.error : undefined;
  if (!reason) return lang("[[The selected items could not be copied. Please try again. =qscpf1]]");
  return fill(lang("[[The selected items could not be copied: {reason} =qscpf2]]"), { reason: lang(reason) });
}
