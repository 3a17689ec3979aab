/** `EmbedCodeDialog`: the code for embedding a public collection in other websites, and a preview */
import "./share-popup.css";
import { resolveAppUrl } from "../../core/addresses/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSwitchRow, Dialog, installXyselect, makeElement, onBackdropClick } from "../../core/ui/index.ts";
import { collectionAddress, ownCollectionAddress } from "./collection-address.ts";
import { makeCopyLine } from "./copy-line.ts";

/** In pixels. The card fills the frame; the collection scrolls in it. */
const CARD = { width: 420, height: 250 };
const PAGE = { width: 800, height: 600 };

/** Whether the frame first shows a card instead of the collection. Remembered until the page is closed. */
let showsCard = false;
/**
 * The open dialog, or undefined. It keeps a second one from opening and lets close() be called at
 * any time.
 */
let current: Dialog | undefined;

/** The address for the frame */
function generateWidgetUrl(address: string): string {
  // Expects an address without a query, because it appends its own: "/w/ab12" becomes
  // "/w/ab12?widget=1", or "/w/ab12?widget=1&splash=1" with the card.
  return `${address}?widget=1${showsCard ? "&splash=1" : ""}`;
}

function embedCode(address: string): string {
  const { height, width } = showsCard ? CARD : PAGE;
  // The address goes into an HTML attribute, where "&" is written as "&amp;". The preview sets
  // `src` as a property and therefore uses the plain address.
  const source = generateWidgetUrl(address).replaceAll("&", "&amp;");
  return `<iframe src="${source}" width="${width}" height="${height}" style="border:0;border-radius:14px"></iframe>`;
}

export const EmbedCodeDialog = {
  open(): void {
    if (current) return;
    const frame = makeElement("div", "embedDialog");
    const field = makeElement("textarea", "embedCode growingText");
    const preview = makeElement("div", "embedPreview");
    const code = {
      field,
      label: lang("[[Code =shrcod]]"),
      word: lang("[[COPY =shrcpc]]"),
      action: lang("[[Copy embed =shrcpe]]"),
    };
    frame.append(makeElement("h2", "", lang("[[Embed =shremb]]")), makeCopyLine(code));
    const control = addSwitchRow(frame, "embedSplash", {
      name: lang("[[Show the preview page =shrspl]]"),
      hint: lang("[[A small card that links to the Collection. =shrsph]]"),
    });
    const row = makeElement("div", "promptButtons");
    const close = makeElement("button", "button captureFocus", lang("[[Close =d6a062]]"));
    close.type = "button";
    close.addEventListener("click", () => EmbedCodeDialog.close());
    row.append(close);
    frame.append(preview, row);

    // Writes the code and rebuilds the preview from `showsCard`, so that has to be set first. The
    // code contains the address that works elsewhere, the preview the one on this page's origin. A
    // new frame replaces the old one, so the preview starts afresh with the chosen variant.
    const setWidget = () => {
      field.value = embedCode(resolveAppUrl(collectionAddress()));
      const widget = makeElement("iframe");
      widget.title = lang("[[Embed =shremb]]");
      widget.src = generateWidgetUrl(ownCollectionAddress());
      preview.replaceChildren(widget);
    };
    installXyselect();
    // Place 0 is off and place 1 is on, starting with what was chosen last.
    q(control).xyselect({
      cols: 2,
      value: showsCard ? 1 : 0,
      done(place) {
        showsCard = place === 1;
        setWidget();
      },
    });
    // Fills the field and the preview for the first time, before the dialog opens.
    setWidget();
    q(frame).find(".captureFocus").captureFocus();

    const dialog = new Dialog(frame, {
      cross: false,
      // Without this, open() would return at its first line after the dialog had been closed once.
      onClose() {
        current = undefined;
      },
    });
    onBackdropClick(dialog.backdrop, () => dialog.close());
    dialog.firstFocus = field;
    current = dialog.open();
  },

  close(): void {
    current?.close();
  },
};
