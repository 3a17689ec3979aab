/** The picture of an account or a public collection: how it shows, and how its owner gives it another one. */

import "./avatar.css";
import { AVATAR_PATH, isYes, type ProcedureName } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../../core/addresses/index.ts";
import { hard_message, showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fileUpload, scalePicture } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";

/** The longer side, in pixels. */
const SIZE = 300;
const TYPES = ".png,.jpeg,.jpg,.gif,.webp";

/** Shows a picture in place of what the element holds, once it has loaded. Without one, that stays. */
export function loadAvatarPreview(element: HTMLElement, icon: string): void {
  if (!icon) return;
  const picture = new Image();
  picture.alt = "";
  picture.addEventListener("load", () => element.replaceChildren(picture));
  picture.src = new URL(icon.startsWith("/") ? icon : AVATAR_PATH + encodeURIComponent(icon), serverAddress).href;
}

/** Lets the element's click choose a picture, which is stored by the procedure. `onStored` gets its name. */
export function bindAvatarUpload(
  element: HTMLElement,
  proc: Extract<ProcedureName, "account_icon" | "web_feed_image">,
  onStored: (icon: string) => void,
): void {
  element.addEventListener("click", (event) => {
    event.preventDefault();
    fileUpload(
      {
        url: account.url(),
        accept: TYPES,
        post: { proc },
        json: true,
        settleOnMaintenance: true,
        prepareFile,
        success(answer) {
          const { error, icon, success } = answer as { error?: string; icon?: string; success?: unknown };
          if (!isYes(success) || !icon) return tellFailure(error);
          loadAvatarPreview(element, icon);
          return onStored(icon);
        },
        failure: () => tellFailure(),
      },
      event,
    );
  });
}

async function prepareFile(file: File): Promise<Blob | null> {
  try {
    return await scalePicture(file, SIZE);
  } catch {
    showHardMessage(lang("[[This file is not a picture. =pic5n3]]"));
    return null;
  }
}

function tellFailure(error = "[[The picture could not be saved. Please try again. =pbpicf]]"): void {
  hard_message(lang(error), { priority: "P0", category: "bookmark-save" });
}
