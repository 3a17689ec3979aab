/** A line with a small picture that administrators can change: the collection's icon, or the logo of its branding */
import { loadAvatarPreview } from "../../core/images/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSettingsRow, makeElement, makeGlyph, type SettingsText } from "../../core/ui/index.ts";
import { bindAvatarUpload } from "../../lists/index.ts";

const PICTURE =
  "M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2M7 9a2 2 0 1 0 4 0 2 2 0 1 0-4 0M21 15l-3-3-9 9";

export interface PictureRowOptions {
  text: SettingsText;
  proc: "web_feed_image" | "web_feed_logo";
  /** The name of the stored picture, or "" */
  icon(): string;
  /** A selector for other elements that show it */
  alsoShownOn?: string;
  /** Called with the new name. */
  stored(icon: string): void;
}

export function addPictureRow(holder: HTMLElement, { alsoShownOn, icon, proc, stored, text }: PictureRowOptions): void {
  const picture = makeElement("span", "collectionIcon");
  picture.append(makeGlyph(PICTURE));
  const { name, row } = addSettingsRow(holder, text, picture);
  const select = makeElement("button", "captureFocus", lang("[[Select =d57yzrn]]"));
  select.type = "button";
  select.ariaLabel = `${name.textContent}: ${select.textContent}`;
  const links = makeElement("div", "settingsLinks");
  links.append(select);
  row.querySelector(".settingsText")!.append(links);
  void loadAvatarPreview(picture, icon());
  const shownOn = () => [picture, ...(alsoShownOn ? document.querySelectorAll<HTMLElement>(alsoShownOn) : [])];
  bindAvatarUpload(select, proc, stored, { icon, shownOn });
}
