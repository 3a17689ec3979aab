/** How the owner of an account or a public collection gives it another picture. */

import "./avatar.css";
import { isYes, type ProcedureName } from "../../../shared/protocol/index.ts";
import { createImageUploadPreparer, PICTURE_TYPES } from "../../core/images/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fileUpload } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";

export interface AvatarUploadOptions {
  /** The elements that show the picture at once; the pressed one unless given. */
  shownOn?(): Iterable<HTMLElement>;
  /** The picture as it is stored now; that of the account or collection unless given. */
  icon?(): string;
}

/** Lets the element's click choose a picture, which is stored by the procedure. `onStored` gets its name. */
export function bindAvatarUpload(
  element: HTMLElement,
  proc: Extract<ProcedureName, "account_icon" | "web_feed_image" | "web_feed_logo">,
  onStored: (icon: string) => void,
  { icon = () => account.icon, shownOn = () => [element] }: AvatarUploadOptions = {},
): void {
  element.addEventListener("click", (event) => {
    event.preventDefault();
    const picture = createImageUploadPreparer({
      elements: shownOn,
      icon,
      success(answer) {
        const { error, icon, success } = answer as { error?: string; icon?: string; success?: unknown };
        if (isYes(success) && icon) onStored(icon);
        else tellFailure(error);
      },
      failure: () => tellFailure(),
    });
    fileUpload({ ...picture, url: account.url(), accept: PICTURE_TYPES, post: { proc }, json: true }, event);
  });
}

function tellFailure(error = "[[The picture could not be saved. Please try again. =pbpicf]]"): void {
  hard_message(lang(error), { priority: "P0", category: "bookmark-save" });
}
