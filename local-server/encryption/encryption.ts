/** The procedures with which pages convert an account's items and control the conversion */
import { setImmediate as letOthersRun } from "node:timers/promises";
import type { ConversionAction, ConvertedItem } from "../../shared/protocol/index.ts";
import { type Account, accountById } from "../access/index.ts";
import { type AccountCall, encryptionChanged, type Handlers, malformed } from "../call/index.ts";
import { editItem, requireItem, storeItemIcon } from "../items/index.ts";
import { dropUnusedPictures, pictureNameOf } from "../pictures/index.ts";
import { beginChange, write } from "../write/index.ts";
import type { AttachedTexts } from "./attached-texts.ts";
import {
  type Conversion,
  latestConversion,
  notRunningRefusal,
  outdatedTreeRefusal,
  refusal,
  requireRunning,
  stateOf,
} from "./conversion.ts";
import { convertItem, sealCopies } from "./convert-items.ts";
import { complete, eraseDeletedPlainText, rollBack } from "./ending.ts";
import { keepOriginal, skipItem } from "./originals.ts";
import { switchingProcedures } from "./switching.ts";

/** How many items are converted before other requests are handled */
const BATCH = 200;

/**
 * What one control action works on. The account and conversion come from the transaction that
 * carries out the action, so they must not be kept for a later request.
 */
interface Steering {
  call: AccountCall;
  account: Account;
  conversion: Conversion;
  stackId: number;
}

/**
 * Progress is counted in units, not items: an item is one unit and its icon another. With zero
 * units nothing is written.
 */
function advance({ database }: AccountCall, { account }: Conversion, units: number): void {
  if (units) database.run("UPDATE conversion SET processed = processed + ? WHERE account = ?", units, account);
}

/** Removes an item that can't be converted. Canceling the conversion restores it. */
function skip(
  { account, call, conversion, stackId }: Steering,
  attached: readonly AttachedTexts[],
  isEmptyLink: boolean,
) {
  const { database } = call;
  // The account condition keeps a page from reaching another account's item by its number. The
  // whole row is read because skipItem receives it.
  const item = database.one<
    Parameters<typeof skipItem>[1] & { ete_index: number; icon: string; is_url: number; value: string }
  >("SELECT * FROM stack WHERE stack_id = ? AND account = ?", stackId, account.id);
  // The answer to the first request was lost.
  if (!item) return;
  // Another device could convert it.
  if (item.ete_index === account.ete_index) throw outdatedTreeRefusal(call, account);
  // Only links can be removed this way, and "drop_link" also demands a blank value. A link with
  // the value "  " passes because it trims to an empty string; one with text is refused for
  // "drop_link" but accepted for "skip_item".
  if (!item.is_url || (isEmptyLink && item.value.trim())) throw malformed();
  for (const kind of attached) kind.keepOriginal(database, stackId);
  skipItem(database, item);
  // An item with an icon counts double because converting its icon would have been a step of its
  // own, as in save_icon.
  advance(call, conversion, item.icon ? 2 : 1);
}

/** Removes an item's icon if it is this one. Returns the icon that the item has afterwards. */
function skipIcon({ account, call, conversion, stackId }: Steering, expected: string): string {
  const { database } = call;
  const { icon } = requireItem({ database, account }, stackId);
  // A page with an outdated icon removes nothing and learns the current one. A repeated request
  // finds no icon, so it isn't counted twice.
  if (!icon || pictureNameOf(icon) !== pictureNameOf(expected)) return icon;
  // This has to come before the update, which overwrites the icon that canceling needs.
  keepOriginal(database, stackId);
  database.run("UPDATE stack SET icon = '' WHERE stack_id = ?", stackId);
  advance(call, conversion, 1);
  return "";
}

function setPhase({ call, conversion }: Steering, phase: Conversion["phase"]): void {
  call.database.run("UPDATE conversion SET phase = ? WHERE account = ?", phase, conversion.account);
}

/** The procedures of this folder. `attached` converts additional data of items. */
export function encryptionProcedures(attached: readonly AttachedTexts[] = []) {
  /** Everything else requires a running conversion. */
  const steer = (action: ConversionAction, steering: Steering, expectedIcon = ""): { icon?: string } => {
    const { account, call, conversion } = steering;
    if (action === "cancel") rollBack(beginChange(call.database, account, call.now), conversion, attached);
    else if (action === "resume") setPhase(steering, "converting");
    else if (action === "pause") setPhase(steering, "paused");
    else {
      // The caller has ruled out only finished conversions, so a paused one can still get here.
      // Cancel, resume and pause are handled above so that they work while paused.
      requireRunning(call, account, conversion.id);
      if (action === "skip_icon") return { icon: skipIcon(steering, expectedIcon) };
      skip(steering, attached, action === "drop_link");
    }
    return {};
  };

  // Counts what still prevents completion. An item with an old index and an icon starting with "!"
  // counts once here although it makes two units of progress, so the result is good for a test
  // against zero but not for computing progress.
  const countLeft = ({ database }: AccountCall, { ete_index, id }: Account): number =>
    attached.reduce(
      (sum, kind) => sum + kind.countRemaining(database, id, ete_index),
      database.one<{ count: number }>(
        "SELECT count(*) AS count FROM stack WHERE account = ? AND (ete_index <> ? OR icon LIKE '!%')",
        id,
        ete_index,
      )!.count,
    );

  /** Converts items together, if the conversion is still in the state that the page knows. */
  const convert = (call: AccountCall, items: readonly ConvertedItem[], id: string, generation: number, cursor = -1) =>
    call.database.transaction(() => {
      // Other requests run between batches, so each batch reads the rights, the account and the
      // conversion again.
      const { account } = call.recheckRights();
      const conversion = requireRunning(call, account, id);
      // With `switched` at 5, a page that has got to 4 is refused and one at 5 is accepted. A page
      // that sends no position counts as -1.
      if (generation !== account.ete_index || cursor < conversion.switched) throw outdatedTreeRefusal(call, account);
      const units = items.reduce((sum, item) => sum + convertItem(call, account, item, attached), 0);
      advance(call, conversion, units);
    });

  return {
    ...switchingProcedures(attached),

    async endToEndConversion({ action, confirm_delete, conversion_id, expected_icon, stack_id = 0 }, call) {
      const { database } = call;
      const answer = database.transaction(() => {
        const { account } = call.recheckRights();
        const conversion = latestConversion(database, account.id);
        // A function, so that it reads the state after the action. The account is fetched again
        // because the action may have changed its row.
        const state = () => ({ success: "true" as const, ...stateOf(database, accountById(database, account.id)!) });
        // These answer before the checks below, so they work even if the account has never had a
        // conversion.
        if (action === "status" || action === "poll") return state();
        if (action === "skip_item" && !confirm_delete) throw malformed();
        // The answer to the first request was lost.
        if (action === "cancel" && conversion?.id === conversion_id && conversion.outcome === "rolled_back")
          return state();
        // Comparing the ids keeps a page that was left open from steering a newer conversion.
        if (!conversion || conversion.id !== conversion_id || conversion.phase === "done") {
          throw notRunningRefusal(call, account);
        }
        const more = steer(action, { call, account, conversion, stackId: stack_id }, expected_icon);
        return { ...state(), ...more };
      });
      // Runs after the transaction, and also for a repeated cancel, so erasing is attempted again
      // if the first request broke off before it.
      if (action === "cancel") await eraseDeletedPlainText(database);
      return answer;
    },

    // A chunk of 450 items is converted as 200, 200 and 50, each in its own transaction. An empty
    // chunk still goes through one round, so its conversion and index are checked too.
    async endToEndConvertChunk({ chunk, conversion_id, ete_index, sync }, call) {
      // Items before a refused one stay converted. The page sends them again and then learns that.
      for (let at = 0; at === 0 || at < chunk.length; at += BATCH) {
        if (at) await letOthersRun();
        convert(call, chunk.slice(at, at + BATCH), conversion_id, ete_index, sync);
      }
      const { account } = call.recheckRights();
      return {
        success: "true",
        stack_ids: chunk.map(({ stack_id }) => stack_id),
        ...stateOf(call.database, account),
      };
    },

    async endToEndConvertDone({ boolEncrypt, conversion_id }, call) {
      const answer = write(call, (change) => {
        const { account, database } = change;
        const latest = latestConversion(database, account.id);
        // A repeated request for a completed conversion skips the checks and gets the state,
        // without completing it twice.
        if (latest?.id !== conversion_id || latest.outcome !== "completed") {
          const conversion = requireRunning(call, account, conversion_id);
          // Index 0 stands for no encryption here: a page that reports encrypting is refused if
          // the account's index is 0.
          if (boolEncrypt !== Boolean(account.ete_index)) throw outdatedTreeRefusal(call, account);
          // Counting in the same write as completing leaves no gap in which an unconverted item
          // could be added.
          if (countLeft(call, account)) {
            const error = "[[Some items aren’t converted yet. =enc7u5]]";
            throw refusal(call, account, { error, code: "items_left" });
          }
          complete(change, conversion, attached);
        }
        return stateOf(database, accountById(database, account.id)!);
      });
      await eraseDeletedPlainText(call.database);
      return answer;
    },

    // Needs no conversion, only a page that uses the account's current index.
    encryptCopiedItems({ chunk, ete_index }, call) {
      return write(call, (change) => {
        if (ete_index !== change.account.ete_index) throw encryptionChanged();
        return { saved: sealCopies(change, chunk, attached) };
      });
    },

    save_icon({ conversion_id, ete_index, file, stack_id }, call) {
      const { database } = call;
      return write(call, (change) => {
        const { account } = change;
        const conversion = conversion_id ? requireRunning(call, account, conversion_id) : undefined;
        const item = requireItem(change, stack_id);
        // The item must have reached the account's index as well, so during a conversion its icon
        // can be saved only after the item itself is converted.
        if (ete_index !== account.ete_index || ete_index !== item.ete_index) throw encryptionChanged();
        const currentState = () => (conversion ? stateOf(database, account) : {});
        // Another device was faster, or the answer was lost.
        if (!item.icon.startsWith("!")) return { icon: item.icon, ...currentState() };
        // The file ending is taken from the old name: "!ab.png" gives "png".
        const icon = storeItemIcon(database, file, item.icon.split(".").at(-1), ete_index);
        if (conversion) {
          // A conversion writes the row directly and counts the unit. The old picture isn't
          // dropped here, unlike in an ordinary edit.
          database.run("UPDATE stack SET icon = ? WHERE stack_id = ?", icon, stack_id);
          advance(call, conversion, 1);
        } else {
          editItem(change, item, { icon });
          // Comes after the edit, because until then the item itself still uses the old picture.
          dropUnusedPictures(database, [pictureNameOf(item.icon)]);
        }
        return { icon, ...currentState() };
      });
    },
  } satisfies Partial<Handlers>;
}
