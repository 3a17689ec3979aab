/** Whether the server may read the pages behind the open account's links. */
import { account, isOn, isPublicPage } from "../account.ts";

/** An encrypted account has to have chosen it; others have it unless they turned it off. */
export function canUsePrivateProxy(): boolean {
  const { key_check, settings } = account;
  const isConverting = ["endToEndEncrypting", "endToEndDecrypting"].some((name) => isOn(settings.security?.[name]));
  if (isConverting) return false;
  const choice = settings.config?.["proxy"];
  return key_check ? !isPublicPage() && isOn(choice) : String(choice) !== "0";
}
