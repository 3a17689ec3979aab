/**
 * Whether the account server may read the web pages behind the open account's links. Everything that requests this asks
 * here.
 */
import { account, isOn, isPublicPage } from "./open-account.ts";
import { isSealedAccount } from "./sealing.ts";

/** Whether the account is being converted to or from encryption */
export function isEncryptionProcessing({ conversion, settings }: Partial<typeof account>): boolean {
  const isUnderWay = Boolean(conversion) && conversion!["phase"] !== "done";
  return (
    isUnderWay || isOn(settings?.security?.["endToEndEncrypting"]) || isOn(settings?.security?.["endToEndDecrypting"])
  );
}

/**
 * Whether data from web pages may be requested at all. Encrypted accounts have to turn this on, others can turn it off.
 */
export function canUsePrivateProxy(): boolean {
  if (isEncryptionProcessing(account)) return false;
  const choice = account.settings?.config?.["proxy"];
  return isSealedAccount() ? !isPublicPage() && isOn(choice) : String(choice) !== "0";
}

/** Whether the server may read web pages by itself and store their data, which it never may for encrypted accounts */
export function canServerReadPages(): boolean {
  return !isSealedAccount() && canUsePrivateProxy();
}
