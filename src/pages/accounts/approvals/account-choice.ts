/** What the accounts page does with an account that is chosen for something other than opening it. */
import type { AccountRow } from "../../../../shared/protocol/index.ts";

export interface AccountChoice {
  /** Shows what the account is chosen for, around the list of accounts. */
  show(): void;
  /** Asks how things stand, once the accounts are known: maybe there is nothing to choose any more. */
  check(): Promise<void>;
  /** Whether the choice may be made now; if not, shows people what is missing. */
  isConfirmed(): boolean;
  /** Goes on with an account. */
  choose(email: string): Promise<void>;
}

/** What a choice needs of the page. */
export interface ChoicePage {
  /** Aborted when the page is left. */
  readonly left: AbortSignal;
  markAccountRowBusy(email: AccountRow["email"]): void;
  clearAccountRowBusy(): void;
  openAddAccountForm(): void;
}
