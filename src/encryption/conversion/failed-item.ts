/** The item that has stopped a conversion, described for the user */
import { FOLDER, LINK, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { ConversionRecord } from "../../../shared/protocol/index.ts";
import { AppState } from "../../server/state/index.ts";

/**
 * "decrypt": no key decrypts it. "save": it couldn't be skipped. "refused": the server doesn't accept it, or it is too
 * large.
 */
export type FailureReason = "decrypt" | "refused" | "save";

export interface ConversionFailedItem extends Pick<StackRecord, "stack_id" | "parent_id" | "is_url" | "ete_index"> {
  /** Its title, or "" */
  name: string;
  /** A link's address, or "" */
  url: string;
  reason: FailureReason;
}

/** A failure caused by a single item */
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

/** Creates the failure of an item, with the texts that can be decrypted. */
export async function itemFailure(cause: unknown, record: StackRecord, reason: FailureReason): Promise<ItemFailure> {
  const { ete_index, is_url, parent_id, stack_id } = record;
  const security = AppState.security!;
  const read = async (text: string) => (record.decrypted ? text : security.decryptValueForStack(text, record));
  const name = short(await read(record.nickname), LONGEST.name) || short(await read(record.title), LONGEST.name);
  const url = is_url === LINK ? short(await read(record.value), LONGEST.url) : "";
  return new ItemFailure({ stack_id, parent_id, is_url, ete_index, name, url, reason }, cause);
}

/** Whether the user may delete the item: it contains no others, and wasn't encrypted with the account's current key. */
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
