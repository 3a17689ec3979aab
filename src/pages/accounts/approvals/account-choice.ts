/** Choosing an account on the accounts page for another purpose than opening it */
import type { AccountRow } from "../../../../shared/protocol/index.ts";

export interface AccountChoice {
  /** Shows the purpose around the list of accounts. */
  show(): void;
  /** Checks the current state once the accounts are known, because a choice may no longer be needed. */
  check(): Promise<void>;
  /** Whether the user may choose now. If not, shows what is missing. */
  isConfirmed(): boolean;
  /** Continues with an account. */
  choose(email: string): Promise<void>;
  /** The address to open afterwards if the browser doesn't close the tab */
  returnUrl?: string;
}

/** The part of the page that a choice uses */
export interface ChoicePage {
  /** Aborted when the page is left */
  readonly left: AbortSignal;
  markAccountRowBusy(email: AccountRow["email"]): void;
  clearAccountRowBusy(): void;
  openAddAccountForm(): void;
}
