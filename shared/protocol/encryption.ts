/**
 * Turning an account's end-to-end encryption on or off, or changing its key. Pages convert the items, because only they
 * have the keys. The server stores the progress, so that any page can continue, and keeps the originals until the end.
 */
import type { PasswordRefusal } from "./accounts.ts";
import { type Answer, answers, type Refused } from "./answer.ts";
import { converted, cursor, flag, oneOf, optional, text, whole } from "./fields.ts";
import type { EditableField } from "./items.ts";
import { acts, writes } from "./procedure.ts";

/** Pages support all phases. The server in this project doesn't need the ones that prepare, restore or clean up. */
export type ConversionPhase =
  "converting" | "paused" | "done" | `prepare_${string}` | `restore_${string}` | `cleanup_${string}`;

/** The progress of turning encryption on or off, or of changing the key. Each switch starts a new record. */
export interface ConversionRecord {
  id: string;
  phase: ConversionPhase;
  /** The result, once the phase is "done". "rolled_back" means that everything is as it was before the switch. */
  outcome?: "completed" | "rolled_back";
  /** The number of items and icons, which are counted separately */
  processed: number;
  total: number;
  /** The generation of the previous key; 0 means not encrypted */
  source_ete_index: number;
  /** How long to wait before the next request, in milliseconds */
  poll_delay: number;
  may_cancel?: "true";
  may_pause?: "true";
}

/**
 * The account's keys as the server knows them. While encryption is being turned off, `key_check` is already empty, but
 * `key_check_old` can still verify the key.
 */
export interface AccountKeys {
  hash: string;
  /** The generation of the current key; 0 means not encrypted. A number is never used for two keys. */
  ete_index: number;
  key_check: string;
  /** The check value of the previous key during a conversion, otherwise "" */
  key_check_old: string;
}

/** The code of a refusal: the account's encryption differs from the posted one or is being changed */
export const ENCRYPTION_CHANGED = "encryption_changed";

const CONVERSION_ACTIONS = [
  "status",
  "poll",
  "cancel",
  "pause",
  "resume",
  "skip_item",
  "drop_link",
  "skip_icon",
] as const;
export type ConversionAction = (typeof CONVERSION_ACTIONS)[number];

/**
 * Every answer about a conversion contains its progress, even a refusal. A refusal with the phase "paused" or "done"
 * isn't an error: another page has paused, finished or canceled the conversion.
 */
interface Converting {
  /** The latest conversion of the account, if there was one */
  conversion?: ConversionRecord;
  account: AccountKeys;
}
/**
 * `refresh_required` means that the page's tree is older than the switch, so the page has to be reloaded before it
 * converts items.
 */
export type ConversionRefusal = Refused & Converting & { refresh_required?: true };
type ConversionAnswer<More = unknown> = (Answer & { success: "true" } & Converting & More) | ConversionRefusal;

/**
 * An encrypted text is too long to be stored. Pages check the length before encrypting, so this is a bug in the page,
 * which reports it.
 */
export interface CapacityRefusal extends Refused {
  code: "encrypted_capacity_invariant";
  capacity: { field: EditableField; scope: "field"; actual_bytes: number; limit_bytes: number };
}

export const encryption = {
  /**
   * Checks the account's password. The switch requires it again. `loses_notes` means that setting a first key will
   * delete the notes of reminders in other users' collections.
   */
  endToEndPassword: acts(
    ["owner"],
    { sync: optional(cursor), password: text(1000) },
    answers<(Answer & { success: "true"; loses_notes?: "true" }) | PasswordRefusal>(),
  ),
  /**
   * Turns encryption on or changes the key (`value` 1, with the new `key_check`), or turns it off. From then on, only
   * the conversion can change items. Without a password, encryption can only be turned off, and only if nothing is
   * encrypted; there is no conversion then. The answer contains all events up to the switch.
   */
  endToEndSwitch: writes(
    ["owner"],
    {
      rollback_supported: optional(flag),
      value: optional(flag),
      password: optional(text(1000)),
      key_check: optional(text(1000)),
    },
    answers<AccountKeys>(),
  ),
  /** Returns the progress of a conversion, or controls it. `conversion_id` may only be "" for "status". */
  endToEndConversion: acts(
    ["owner"],
    {
      action: oneOf(CONVERSION_ACTIONS),
      conversion_id: text(100),
      stack_id: optional(whole),
      /** "skip_item" deletes the item, unless the conversion is canceled */
      confirm_delete: optional(flag),
      /** "skip_icon" only removes this icon. The answer contains the item's new `icon`. */
      expected_icon: optional(text()),
    },
    answers<ConversionAnswer<{ icon?: string }>>(),
  ),
  /**
   * Stores converted items: `chunk` is a list of `ConvertedItem`, `ete_index` the generation of their new key. Returns
   * the ids of all items that are converted, even if another window did it. Their icons get a leading "!" until they
   * are converted, too. Links that are no longer encrypted get a `web_data_id` of 1 if it was 0.
   */
  endToEndConvertChunk: acts(
    ["owner"],
    { sync: cursor, conversion_id: text(100), chunk: converted, ete_index: whole },
    answers<ConversionAnswer<{ stack_ids: number[] }>>(),
  ),
  /** Ends a conversion if all items have been converted. Returns all events since the posted cursor. */
  endToEndConvertDone: writes(["owner"], { conversion_id: text(100), boolEncrypt: flag }, answers<Converting>()),
  /**
   * Encrypts copied items that aren't encrypted with the account's key, outside of a conversion: `chunk` is a list of
   * `ConvertedItem`, and `saved` contains the ids of those that are encrypted now, even if another window did it. Their
   * icons get a leading "!", without an event, until `save_icon` sends the encrypted ones.
   */
  encryptCopiedItems: writes(["owner"], { chunk: converted, ete_index: whole }, answers<{ saved: number[] }>()),
};
