/**
 * Turning an account's end-to-end encryption on, off or over to another key. Pages convert the items, since they alone have the
 * keys; the server keeps how far that is, so that any page can go on with it, and the originals until the end.
 */
import type { PasswordRefusal } from "./accounts.ts";
import { type Answer, answers, type Refused } from "./answer.ts";
import { converted, cursor, flag, oneOf, optional, text, whole } from "./fields.ts";
import type { EditableField } from "./items.ts";
import { acts, writes } from "./procedure.ts";

/** Pages know all of them. This server works on the spot, and needs none in which it prepares, restores or cleans up. */
export type ConversionPhase =
  "converting" | "paused" | "done" | `prepare_${string}` | `restore_${string}` | `cleanup_${string}`;

/** How far an account is on its way to or from encryption, or to another key. Each switch begins a new one. */
export interface ConversionRecord {
  id: string;
  phase: ConversionPhase;
  /** How it has ended, once its phase is "done". With "rolled_back", everything is as it was before the switch. */
  outcome?: "completed" | "rolled_back";
  /** Of items and icons, each icon counted beside its item. */
  processed: number;
  total: number;
  /** The generation that is converted from; 0 is plain. */
  source_ete_index: number;
  /** How long to wait before the next poll, in milliseconds. */
  poll_delay: number;
  may_cancel?: "true";
  may_pause?: "true";
}

/** The account's keys as the server knows them. On the way off `key_check` is empty already, while `key_check_old` proves the key. */
export interface AccountKeys {
  hash: string;
  /** The generation of the key that seals from now on; 0 is plain. None is ever used for a second key. */
  ete_index: number;
  key_check: string;
  /** The check of the key before, while a conversion runs; otherwise "". */
  key_check_old: string;
}

/** The code of a refusal: the account is encrypted in another way than what was posted, or on its way there. */
export const ENCRYPTION_CHANGED = "encryption_changed";

export const CONVERSION_ACTIONS = [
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
 * Every answer about a conversion says how far it is, also a refusal: one whose phase is "paused" or "done" is no failure, since
 * somebody else has paused, finished or cancelled it.
 */
interface Converting {
  /** The account's latest one; absent when there has been none. */
  conversion?: ConversionRecord;
  account: AccountKeys;
}
/** With `refresh_required`, the page's tree is older than the switch: it has to load anew before it converts. */
export type ConversionRefusal = Refused & Converting & { refresh_required?: true };
type ConversionAnswer<More = unknown> = (Answer & { success: "true" } & Converting & More) | ConversionRefusal;

/** A sealed text is too long to be stored. Pages check before they seal, so it is one of their faults, and they report it. */
export interface CapacityRefusal extends Refused {
  code: "encrypted_capacity_invariant";
  capacity: { field: EditableField; scope: "field"; actual_bytes: number; limit_bytes: number };
}

export const encryption = {
  /**
   * Whether this is the account's password. The switch takes it once more. With `loses_notes`, a first key deletes the notes of
   * reminders that lie in other people's collections.
   */
  endToEndPassword: acts(
    ["owner"],
    { sync: optional(cursor), password: text(1000) },
    answers<(Answer & { success: "true"; loses_notes?: "true" }) | PasswordRefusal>(),
  ),
  /**
   * Turns encryption on or over to another key (`value` 1, with the new `key_check`), or off. From here on items are written by the
   * conversion alone. Without a password it only goes off, and only while nothing is sealed; then there is nothing to convert.
   * The answer brings every event up to the switch.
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
  /** Asks how far a conversion is, or steers it. `conversion_id` may be "" for "status" alone. */
  endToEndConversion: acts(
    ["owner"],
    {
      action: oneOf(CONVERSION_ACTIONS),
      conversion_id: text(100),
      stack_id: optional(whole),
      /** "skip_item" deletes the item, unless the conversion is cancelled. */
      confirm_delete: optional(flag),
      /** "skip_icon" takes only this icon away; its answer has the item's `icon` after that. */
      expected_icon: optional(text()),
    },
    answers<ConversionAnswer<{ icon?: string }>>(),
  ),
  /**
   * Stores converted items: `chunk` is a list of `ConvertedItem`, `ete_index` the generation that they have now. Answers the ids of those
   * that are converted, whoever has done it. Their icons wait with a "!" before them. Links that have become plain have a
   * `web_data_id` from then on, 1 where it was 0.
   */
  endToEndConvertChunk: acts(
    ["owner"],
    { sync: cursor, conversion_id: text(100), chunk: converted, ete_index: whole },
    answers<ConversionAnswer<{ stack_ids: number[] }>>(),
  ),
  /** Ends a conversion, if nothing is left to do. Answers every event since the posted cursor. */
  endToEndConvertDone: writes(["owner"], { conversion_id: text(100), boolEncrypt: flag }, answers<Converting>()),
  /**
   * Seals copied items that aren't sealed with the account's key, outside of a conversion: `chunk` is a list of `ConvertedItem`, and
   * `saved` has the ids of those that are sealed now, whoever has done it. Their icons wait with a "!" before them, of which no event
   * tells, until `save_icon` brings the sealed ones.
   */
  encryptCopiedItems: writes(["owner"], { chunk: converted, ete_index: whole }, answers<{ saved: number[] }>()),
};
