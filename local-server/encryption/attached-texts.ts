/**
 * Texts that belong to items but are stored in other tables: the content of documents, the notes of reminders. An area
 * with such texts provides functions for encrypting them.
 */
import type { ConvertedItem } from "../../shared/protocol/index.ts";
import type { Database } from "../database/index.ts";

export interface AttachedTexts {
  /**
   * How many of the account's texts have another generation than this one. Titles copied to labels count if the account
   * has a key.
   */
  countRemaining(database: Database, account: number, generation: number): number;
  /**
   * Whether the account has texts that its own pages can't reach, and therefore can't encrypt. They are deleted when it
   * gets a key.
   */
  hasUnreachableTexts?(database: Database, account: number): boolean;
  /** Stores an item's texts until `end`. Called before the item is converted or skipped, possibly more than once. */
  keepOriginal(database: Database, stackId: number): void;
  /**
   * Writes the converted texts of an item. Refuses the item if any of its texts is missing or has another generation.
   */
  convert(database: Database, item: ConvertedItem, generation: number): void;
  /** Ends the account's conversion: deletes the stored originals or restores them. */
  end(database: Database, account: number, outcome: "completed" | "rolled_back"): void;
}
