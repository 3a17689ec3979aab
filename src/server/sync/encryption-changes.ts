/**
 * Follows a change of the account's encryption that another window has started. It is handled before any other event of
 * an answer, because whatever is saved in the meantime has to be encrypted, or not, as the account requires by then.
 */
import { ENCRYPTION_CHANGE } from "../../../shared/protocol/index.ts";
import { forward } from "../../core/routing/index.ts";
import { reloadForRefresh } from "../requests/index.ts";
import { AppState, announceAccountChange, missingKeys, unlock } from "../state/index.ts";
import type { AccountSession } from "./account-session.ts";
import type { NumberedEvent } from "./item-events.ts";

export function isEncryptionChange({ key, table }: Pick<NumberedEvent, "key" | "table">): boolean {
  return table === "users" && key === "encryption";
}

function isStart({ value }: NumberedEvent): boolean {
  return String(value).startsWith(ENCRYPTION_CHANGE.start);
}

export class EncryptionChanges {
  readonly #session: AccountSession;
  /** The first event of a change that is still in progress */
  #begun: NumberedEvent | undefined;
  /** The last event that was handled, because a failed answer is processed again */
  #followed = -1;

  constructor(session: AccountSession) {
    this.#session = session;
  }

  /** Handles new events of an answer, in order. The latest change counts. */
  async follow(events: readonly NumberedEvent[]): Promise<void> {
    const changes = events.filter((event) => isEncryptionChange(event) && event.seq > this.#followed);
    const latest = changes.at(-1);
    if (!latest) return;
    if (latest.value === ENCRYPTION_CHANGE.reload) reloadForRefresh();
    else if (isStart(latest)) this.#begin(latest);
    else if (latest.value === ENCRYPTION_CHANGE.finish) {
      const begun = changes.findLast(isStart) ?? this.#begun;
      // Only the event of the start says how the account was encrypted.
      if (begun) await this.#finish(begun);
      else reloadForRefresh();
    } else throw new Error(`There is no encryption change "${latest.value}".`);
    this.#followed = latest.seq;
  }

  #begin(start: NumberedEvent): void {
    this.#begun = start;
    const { settings } = AppState.bookmarks;
    if (settings) settings.security = { ...settings.security, endToEndDecrypting: start.event_action === "remove" };
    // Not awaited, because the conversion takes as long as there are items.
    void announceAccountChange("encryption", { step: "converting" }, false);
  }

  async #finish(start: NumberedEvent): Promise<void> {
    const state = AppState.bookmarks;
    await announceAccountChange("encryption", { step: "key-changes" }, false);
    if (!this.#session.isOpen) return;
    if (start.event_action === "add") {
      const [word, generation, keyCheck, ...more] = String(start.value).split(",");
      if (word !== ENCRYPTION_CHANGE.start || !keyCheck || more.length) {
        throw new Error("Error: e2ee event value should have 3 parts =n8f912");
      }
      state.ete_index = Number(generation);
      state.key_check = keyCheck;
      state.key_changed = Math.floor(Date.now() / 1000);
      const { hash = "" } = state;
      const opened = { hash, key_check: keyCheck };
      const isLocked = (await missingKeys(opened)).includes("current");
      const result = isLocked ? await unlock(opened, "current") : { unlocked: true as const };
      if (!this.#session.isOpen) return;
      if (!result.unlocked) {
        forward(result.route ?? "/accounts");
        return;
      }
      document.body.classList.add("e2ee");
    } else if (start.event_action === "remove") {
      document.body.classList.remove("e2ee");
      state.key_check = "";
      state.key_check_old = "";
      // No keys are needed any more. Other data of the account, such as saved pages, stays on the device.
      await missingKeys({ hash: state.hash ?? "", key_check: "" });
    } else throw new Error(`An encryption change can't start with "${start.event_action}".`);
    this.#begun = undefined;
    await announceAccountChange("encryption", { step: "key-changed" }, false);
  }
}
