/** How encryption starts with a visit of the manager page. */
import { requestServices } from "../server/requests/index.ts";
import { installCipher } from "../server/state/index.ts";
import { describeCapacityFailure } from "./items/capacity-report.ts";
import { accountCipher } from "./keys/account-cipher.ts";

/** Gives the page its cipher, before any account loads. */
export function startEncryption(): void {
  installCipher(accountCipher);
  requestServices().describeCapacityFailure = describeCapacityFailure;
}
