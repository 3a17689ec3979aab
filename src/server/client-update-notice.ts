/** Tells the user that this version is too old to go on with; loaded when a server says so. */
import { requestServices } from "./request-services.ts";

const DEFAULT_MESSAGE = "This version of Dovenix is out of date. Please update to continue.";
const MAX_LENGTH = 1000;
const CLASS = "clientUpdateRequired";

let shown: Promise<unknown> | undefined;

/** Shows the notice, which can't be closed, once a page. The server's own message takes the place of ours. */
export function showClientUpdateRequired(message = ""): Promise<unknown> {
  shown ??= show(message);
  return shown;
}

async function show(serverMessage: string): Promise<unknown> {
  const services = requestServices();
  const hasOwn = serverMessage.trim() !== "" && serverMessage !== DEFAULT_MESSAGE;
  const message = hasOwn
    ? [...services.lang(serverMessage)].slice(0, MAX_LENGTH).join("")
    : services.lang("[[This version of Dovenix is out of date. Please update to continue. =srvold]]");
  if (!services.openInterstitialDialog) return services.showHardMessage(message);

  const title = services.lang("[[Update Dovenix =srvupd]]");
  const dialog = await services.openInterstitialDialog({ className: CLASS, title, message, closeable: false });
  services.markPageReady?.();
  const heading = document.querySelector<HTMLElement>(`.${CLASS} h1`);
  if (heading) {
    heading.id = "clientUpdateRequiredTitle";
    heading.tabIndex = -1;
    heading.closest("[role=dialog]")?.setAttribute("aria-labelledby", heading.id);
    heading.focus();
  }
  return dialog;
}
