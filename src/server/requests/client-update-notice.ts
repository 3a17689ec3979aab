/** Tells the user that this version is too old. Only loaded when a server says so. */
import { InterstitialDialog } from "../../core/interstitial-dialog/index.ts";
import { markPageReady } from "../../core/routing/index.ts";
import { lang } from "../../core/texts/index.ts";

const DEFAULT_MESSAGE = "This version of Dovenix is out of date. Please update to continue.";
const MAX_LENGTH = 1000;

let shown: Promise<InterstitialDialog> | undefined;

/** Shows the notice, which can't be closed, once per page. The server's own message replaces the default one. */
export function showClientUpdateRequired(message = ""): Promise<InterstitialDialog> {
  shown ??= show(message);
  return shown;
}

async function show(serverMessage: string): Promise<InterstitialDialog> {
  const hasOwn = serverMessage.trim() !== "" && serverMessage !== DEFAULT_MESSAGE;
  const dialog = await InterstitialDialog.open({
    className: "clientUpdateRequired",
    title: lang("[[Update Dovenix =srvupd]]"),
    message: hasOwn
      ? [...lang(serverMessage)].slice(0, MAX_LENGTH).join("")
      : lang("[[This version of Dovenix is out of date. Please update to continue. =srvold]]"),
    closeable: false,
  });
  markPageReady();
  dialog.$template.find("h1").attr("tabindex", -1).focus();
  return dialog;
}
