/** Offers to use the current frame of a video as its bookmark's icon. */
import "./frame-icon.css";
import type { StackRecord } from "../../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../../core/errors/index.ts";
import { optimizeUploadIconBlob } from "../../../core/images/index.ts";
import { showSoftMessage } from "../../../core/notices/index.ts";
import type { PromptHandle } from "../../../core/page-plugins/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import { saveIcon, showRecord } from "../../../details/view/index.ts";
import { createReadGuard } from "../../../server/requests/index.ts";
import { captureFrame } from "./frame-picture.ts";
import { isEditableItem } from "./media-tag.ts";

export interface FrameIconOffer {
  /** The player's surface */
  host: HTMLElement;
  /** The current track */
  stack: StackRecord;
  /** Whether the same session is still playing it */
  current(): boolean;
  /** Shows a message in the player. */
  onError(message: string): void;
}

/** In ms */
const NOTICE_TIME = 3000;

/** Whether the user may change this bookmark's icon from the player */
export const frameIconAllowed: (item: StackRecord) => boolean = isEditableItem;

/** Shows a preview of the icon, and saves it if the user agrees. */
export async function offerFrameIcon({ current, host, onError, stack }: FrameIconOffer): Promise<void> {
  const picture = await captureFrame(host);
  if (!picture) {
    onError(lang("[[This picture can’t be read. =mdfri1]]"));
    return;
  }
  if (!current() || !(await isWanted(picture)) || !current() || !frameIconAllowed(stack)) return;
  const guard = createReadGuard();
  try {
    const icon = await guard.waitView(optimizeUploadIconBlob(picture));
    if (!icon) throw new Error("The picture is too large for an icon.");
    await saveIcon(stack, icon);
    guard.requireCurrent();
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return;
    console.error("A picture of the video could not be stored as an icon.", error);
    onError(lang("[[The icon could not be saved. =mdfri2]]"));
    return;
  }
  showRecord(stack);
  showSoftMessage(lang("[[Bookmark icon set =mc0051]]"), undefined, NOTICE_TIME);
}

/** Asks with a preview of the picture. */
function isWanted(picture: Blob): Promise<boolean> {
  const title = lang("[[Use as icon =mdfri3]]");
  const content = makeElement("div", "media-frame-icon-preview");
  const image = makeElement("img");
  image.alt = "";
  image.src = URL.createObjectURL(picture);
  content.append(image, makeElement("p", "", lang("[[This picture will replace the bookmark’s icon. =mdfri4]]")));
  return new Promise((resolve) => {
    const agree = (prompt: PromptHandle) => {
      resolve(true);
      prompt.close();
    };
    const dialog = q("body").prompt(content, {
      title,
      buttons: [
        [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
        [title, agree, "submit"],
      ],
    });
    // Every way of closing the dialog calls this.
    const { close } = dialog;
    dialog.close = () => {
      close.call(dialog);
      URL.revokeObjectURL(image.src);
      resolve(false);
    };
  });
}
