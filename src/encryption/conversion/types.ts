/** The conversion of an account as those see it who start it. */

export interface ConversionView {
  /** Shows how the account is converted, and begins with it or goes on. Called again while it is open, it changes nothing. */
  open(): Promise<void>;
  /** Whether items are sealed; otherwise they are opened for good. Unless said, the account tells. */
  setDirection(encrypt: boolean): void;
  /** Runs once the conversion has ended and its summary was closed, in place of giving the focus back. */
  set_next_success_action(action: (() => unknown) | null): void;
}
