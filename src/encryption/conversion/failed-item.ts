/** The item at which a conversion stops, as people know it. */
import { FOLDER, LINK, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { ConversionRecord } from "../../../shared/protocol/index.ts";
import { AppState } from "../../server/state/index.ts";

/** "decrypt": no key opens it. "save": it couldn't be skipped. "refused": the server doesn't take it, or it doesn't fit. */
export type FailureReason = "decrypt" | "refused" | "save";

export interface ConversionFailedItem extends Pick<StackRecord, "stack_id" | "parent_id" | "is_url" | "ete_index"> {
  /** Its title, or "". */
  name: string;
  /** A link's address, or "". */
  url: string;
  reason: FailureReason;
}

/** A failure that concerns one item. */
export class ItemFailure extends Error {
  readonly item: ConversionFailedItem;

  constructor(item: ConversionFailedItem, cause: unknown) {
    super("An item could not be converted.", { cause });
    this.item = item;
  }
}

const LONGEST = { name: 160, url: 300 };

function short(text: unknown, longest: number): string {
  return typeof text === "string" ? text.trim().slice(0, longest) : "";
}

/** Names an item in a failure, with what of it opens. */
export async function itemFailure(cause: unknown, record: StackRecord, reason: FailureReason): Promise<ItemFailure> {
  const { ete_index, is_url, parent_id, stack_id } = record;
  const security = AppState.security!;
  const read = async (text: string) => (record.decrypted ? text : security.decryptValueForStack(text, record));
  const name = short(await read(record.nickname), LONGEST.name) || short(await read(record.title), LONGEST.name);
  const url = is_url === LINK ? short(await read(record.value), LONGEST.url) : "";
  return new ItemFailure({ stack_id, parent_id, is_url, ete_index, name, url, reason }, cause);
}

/** Whether somebody may give the item up: nothing lies in it, and the account's present key hasn't sealed it. */
export function maySkip(
  item: ConversionFailedItem,
  conversion: ConversionRecord | undefined,
  { ete_index = 0, stack }: { ete_index?: number; stack?: StackMap },
): boolean {
  return (
    conversion?.phase === "converting" &&
    item.is_url !== FOLDER &&
    Number(item.ete_index) !== ete_index &&
    !Object.keys(stack?.[item.stack_id] ?? {}).length
  );
}
