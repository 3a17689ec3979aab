/**
 * Words that belong to items and lie in tables of their own: the content of text documents, the notes of reminders. Whoever keeps
 * such words hands over how they are converted, where the procedures are put together.
 */
import type { ConvertedItem } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";

export interface AttachedTexts {
  /** How many of an account's have another generation than this. Labels that were copied from titles count where there is a key. */
  countLeft(database: Database, account: number, generation: number): number;
  /** Whether an account has some that no page of its own reaches. Nobody can seal those: they go when it gets a key. */
  losesWords?(database: Database, account: number): boolean;
  /** Puts away what an item has, until `end`. Called before the item is converted or skipped, perhaps more than once. */
  keepOriginal(database: Database, stackId: number): void;
  /** Writes what has come with an item. Refuses one that has such words and comes without them, or with others than its generation's. */
  convert(database: Database, item: ConvertedItem, generation: number): void;
  /** Ends the account's conversion: forgets the originals, or puts them back. */
  end(database: Database, account: number, outcome: "completed" | "rolled_back"): void;
}
