/** Signs out of the open account on this device, from its menu and from the settings. */
import { q } from "../../core/q/index.ts";
import { forward } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";
import { mayLeave } from "../../server/requests/index.ts";
import { AppState } from "../../server/state/index.ts";
import { clearDevice, warnAboutRemainingData, withKeyWarning } from "./clear-device.ts";

/** Asks for confirmation, then signs out. */
export function askToLogOut(): void {
  const { hash = "" } = AppState.bookmarks;
  const logOut = async () => {
    // Without its keys, unsaved texts couldn't be encrypted any more.
    if (!(await mayLeave({ withKept: true }))) return;
    const leave = () => forward(`/logout/index/acc/${hash}/`);
    if (await clearDevice(hash)) leave();
    else warnAboutRemainingData(leave);
  };
  q("body").prompt(withKeyWarning(lang("[[Are you sure you would like to logout? =1u4cf9]]")), {
    title: lang("[[Logout? =11lnal]]"),
    buttons: [
      [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
      [lang("[[Logout =06ciek]]"), logOut, "close", "submit", "focus"],
    ],
  });
}
