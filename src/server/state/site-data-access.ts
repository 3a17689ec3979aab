/** Whether the account server may read the pages behind the open account's links: one answer for everybody who asks it to. */
import { account, isOn, isPublicPage } from "./open-account.ts";
import { isSealedAccount } from "./sealing.ts";

/** Whether the account is on its way to or from encryption. */
export function isEncryptionProcessing({ conversion, settings }: Partial<typeof account>): boolean {
  const isUnderWay = Boolean(conversion) && conversion!["phase"] !== "done";
  return (
    isUnderWay || isOn(settings?.security?.["endToEndEncrypting"]) || isOn(settings?.security?.["endToEndDecrypting"])
  );
}

/** Whether site data may be had at all: an encrypted account has to have chosen it, others have it unless they turned it off. */
export function canUsePrivateProxy(): boolean {
  if (isEncryptionProcessing(account)) return false;
  const choice = account.settings?.config?.["proxy"];
  return isSealedAccount() ? !isPublicPage() && isOn(choice) : String(choice) !== "0";
}

/** Whether the server may read pages by itself and keep what it finds: never while the account's texts are sealed. */
export function canServerReadPages(): boolean {
  return !isSealedAccount() && canUsePrivateProxy();
}
