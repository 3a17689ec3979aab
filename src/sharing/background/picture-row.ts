/** The line for the background picture on the display page: a preview, and buttons for changing it */
import "./background.css";
import type { BackgroundPicture } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { PICTURE_TYPES, prepareBackgroundImage, withErrorMessage } from "../../core/images/index.ts";
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSettingsRow, makeElement, pickFile, type SettingsRow } from "../../core/ui/index.ts";
import { callNow } from "../../server/requests/index.ts";
import {
  account,
  applyCollectionSettings,
  followSetting,
  isPublicPage,
  mayChangeLook,
  saveSetting,
} from "../../server/state/index.ts";
import { PictureChooser } from "./picture-chooser.ts";
import { choosePicture, readPicture } from "./pictures.ts";

/**
 * Upload and Remove only save the "background-image" setting. The preview changes when
 * followSetting in mount reports a value, so neither button has to touch it.
 */
export const pictureRow: SettingsRow = {
  page: "theme",
  group: "background",
  place: 10,
  isShown: mayChangeLook,
  mount(holder, signal) {
    const thumb = makeElement("button", "backgroundThumb captureFocus");
    thumb.type = "button";
    thumb.ariaLabel = lang("[[Search for another picture =bgpthm]]");
    const { row } = addSettingsRow(holder, { name: "[[Picture =bgppic]]" }, thumb);
    const links = makeElement("div", "settingsLinks");
    row.querySelector(".settingsText")!.append(links);
    const chooser = new PictureChooser(signal);
    holder.append(chooser.element);

    // Passes the new link to its handler, because upload marks it as loading and the chooser opens
    // from it. A returned promise isn't awaited, so handlers have to deal with their own errors.
    const addLink = (label: string, press: (button: HTMLButtonElement) => unknown) => {
      const link = makeElement("button", "captureFocus", lang(label));
      link.type = "button";
      link.addEventListener("click", () => void press(link));
      links.append(link);
      return link;
    };
    const search = addLink("[[Search =bgpsea]]", (button) => chooser.open(button));
    addLink("[[Upload =bgpupl]]", upload);
    const remove = addLink("[[Remove =d6a1f0]]", () => saveSetting("background-image", undefined));
    thumb.addEventListener("click", () => chooser.open(thumb));

    /** Enables or disables the preview, depending on whether there is a picture. */
    const setSettingsControlEnabled = (isEnabled: boolean) => {
      // Read before anything is disabled or hidden, because a button can lose the focus through
      // that. The focus then moves to Search, which stays usable without a picture.
      const hadFocus = [thumb, remove].includes(document.activeElement as HTMLButtonElement);
      thumb.disabled = !isEnabled;
      remove.hidden = !isEnabled;
      if (!isEnabled && hadFocus) search.focus({ preventScroll: true });
    };
    followSetting(
      "background-image",
      (value) => {
        const picture = readPicture(value);
        // An empty or missing `medium` falls back to `full`, which readPicture guarantees. A
        // relative path is resolved against the server: "/p/1.jpg" becomes that path on
        // serverAddress, while a complete address stays as it is.
        const address = picture && new URL(picture.medium || picture.full, serverAddress).href;
        // JSON.stringify adds the quotes that let the address contain parentheses. The empty
        // string removes the inline image when the setting is missing or can't be parsed.
        thumb.style.backgroundImage = address ? `url(${JSON.stringify(address)})` : "";
        setSettingsControlEnabled(picture !== undefined);
      },
      signal,
    );
  },
};

async function upload(button: HTMLButtonElement): Promise<void> {
  const [file] = await pickFile({ accept: PICTURE_TYPES });
  const picture = file && (await withErrorMessage(prepareBackgroundImage)(file));
  // Ends quietly if no file was picked or prepared, or if the row left the page in the meantime.
  if (!picture || !button.isConnected) return;
  // Remembered before the upload, because another account may be open when it ends. The picture is
  // then not set there.
  const { hash } = account;
  button.classList.add("buttonLoading");
  try {
    const stored = await send(picture);
    // Setting it again cancels an earlier choice that hasn't been sent yet.
    if (account.hash === hash) choosePicture(stored);
  } catch (error) {
    // A canceled request isn't a failure for the user, so it shows no message.
    if (codeOf(error) !== REQUEST_CANCELED) {
      showHardMessage(lang("[[The picture could not be saved. Please try again. =pbpicf]]"));
    }
  } finally {
    button.classList.remove("buttonLoading");
  }
}

/**
 * Stores the file through the call that fits the page. On a public page the answer also brings the
 * collection's settings, which are applied before upload saves the picture as the choice.
 */
async function send(file: Blob): Promise<BackgroundPicture> {
  const post = { sync: () => account.sync };
  const options = { file, appliesEvents: true };
  if (!isPublicPage()) return (await callNow("background_image_upload", post, options)).picture;
  const { picture, settings } = await callNow("web_feed_background_upload", post, options);
  applyCollectionSettings(settings);
  return picture;
}
