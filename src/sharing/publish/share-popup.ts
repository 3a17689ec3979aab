/**
 * `ShareCollectionPopup`: on a collection's page, its address and the ways of sharing it. Opened from the page's
 * header.
 */
import "./share-popup.css";
import { resolveAppUrl } from "../../core/addresses/index.ts";
import { ARROW_KEYS } from "../../core/focus/index.ts";
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { Dialog, makeElement, onBackdropClick } from "../../core/ui/index.ts";
import { openAddress } from "../../lists/index.ts";
import { AppState } from "../../server/state/index.ts";
import { collectionAddress } from "./collection-address.ts";
import { makeCopyLine } from "./copy-line.ts";
import { collectionLinks } from "./service-links.ts";

/**
 * Builds the dialog in which a collection's address can be copied, passed on to other services,
 * mailed or turned into embed code. Opening reads the address, assembles the frame from the copy
 * line, the service links and the buttons, and hands it to a Dialog. The variable below holds that
 * dialog from the end of open() until onClose clears it. It makes a second open() return early,
 * lets close() do nothing when no popup is open, and tells the embed button whether the popup is
 * still there.
 */
let current: Dialog | undefined;

export const ShareCollectionPopup = {
  open(): void {
    if (current) return;
    const address = collectionAddress();
    const frame = makeElement("div");
    const field = makeElement("input");
    field.value = resolveAppUrl(address);
    const copy = {
      field,
      label: lang("[[Address =shradr]]"),
      word: lang("[[Copy =shrcpy]]"),
      action: lang("[[Copy URL =d6a309]]"),
    };
    frame.append(
      makeElement("h2", "", lang("[[Share this Collection =shrcol]]")),
      makeCopyLine(copy),
      makeServices(address),
      makeButtons(),
    );
    // Has to run after the append above: the search covers the links and buttons already in the
    // frame, so a control added later would be left out.
    q(frame).find(".captureFocus").captureFocus();

    const dialog = new Dialog(frame, {
      cross: false,
      onClose() {
        current = undefined;
      },
    });
    dialog.backdrop.id = "sharingCollection";
    onBackdropClick(dialog.backdrop, () => dialog.close());
    frame.addEventListener("keydown", (event) => moveFocus(event, frame));
    dialog.firstFocus = field;
    current = dialog.open();
  },

  close(): void {
    current?.close();
  },
};

function makeServices(address: string): HTMLElement {
  const { name = "", web_feed_description: about } = AppState.bookmarks;
  const services = makeElement("div", "shareServices");
  const add = (label: string, link: string) => {
    const anchor = makeElement("a", "button captureFocus norouter", label);
    anchor.href = link;
    anchor.target = "_blank";
    anchor.rel = "noopener noreferrer";
    services.append(anchor);
    return anchor;
  };
  for (const [service, link] of collectionLinks(address, about ? `${name} – ${about}` : name)) {
    // A plain click goes through openAddress instead of the browser's own navigation. The href and
    // target stay on the anchor for what doesn't fire a click event, such as the context menu.
    add(service, link).addEventListener("click", (event) => {
      event.preventDefault();
      void openAddress(link);
    });
  }
  // The desktop application only opens web addresses.
  if (isOutsideDesktop) {
    const subject = lang("[[Hey, check out this Dovenix Collection! =shrmls]]");
    // The replacements are functions because replace() gives "$" sequences in a plain string a
    // special meaning. A collection named "A$&B" would otherwise not appear as written.
    const body = lang("[[It's called {name} and the URL is {url} =shrmlb]]")
      .replace("{name}", () => name)
      .replace("{url}", () => address);
    add(lang("[[E-mail =shreml]]"), `mailto:?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`);
  }
  return services;
}

function makeButtons(): HTMLElement {
  const row = makeElement("div", "promptButtons");
  const embed = makeElement("button", "button plain aside captureFocus embedCall", lang("[[Embed … =shremc]]"));
  const close = makeElement("button", "button captureFocus", lang("[[Close =d6a062]]"));
  for (const button of [embed, close]) button.type = "button";
  embed.addEventListener("click", async (event) => {
    event.preventDefault();
    const { EmbedCodeDialog } = await import("./embed-dialog.ts");
    // The module loads asynchronously, and the user may have closed the popup in the meantime.
    // Then the embed dialog must not appear.
    if (current) EmbedCodeDialog.open();
  });
  close.addEventListener("click", () => ShareCollectionPopup.close());
  row.append(embed, close);
  return row;
}

/** The arrow keys move between controls like Tab. In the address, left and right move the caret. */
function moveFocus(event: KeyboardEvent, frame: HTMLElement): void {
  const { key, target } = event;
  const isInText = target instanceof HTMLInputElement && (key === "ArrowLeft" || key === "ArrowRight");
  if (!ARROW_KEYS.some((arrow) => arrow === key) || isInText || event.altKey || event.ctrlKey || event.metaKey) return;
  event.preventDefault();
  const controls = [...frame.querySelectorAll<HTMLElement>("a, button, input")].filter(
    (control) => control.checkVisibility() && !control.matches(":disabled, .disabled"),
  );
  const place = controls.indexOf(target as HTMLElement);
  const isBack = key === "ArrowUp" || key === "ArrowLeft";
  // Both directions wrap around. With five controls, forward from 4 gives 5 % 5 = 0, and back from
  // 0 gives -1, which at() reads as the last one. If the event comes from something that isn't in
  // the list, place is -1: forward then goes to the first control and back to the last.
  const next = isBack ? Math.max(place, 0) - 1 : (place + 1) % controls.length;
  q(controls.at(next)!).smartFocus({ keyboard: true });
}
