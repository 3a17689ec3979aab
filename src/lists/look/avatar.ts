/** Lets the owner of an account or a public collection change its picture. */
import "./avatar.css";
import { isYes, type ProcedureName } from "../../../shared/protocol/index.ts";
import { createImageUploadPreparer, PICTURE_TYPES } from "../../core/images/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fileUpload } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";

export interface AvatarUploadOptions {
  /** The elements that show the new picture at once. Default: the clicked element */
  shownOn?(): Iterable<HTMLElement>;
  /** The currently stored picture. Default: that of the account or collection */
  icon?(): string;
}

/**
 * Lets the user choose a picture by clicking an element, and saves it with a procedure. `onStored` receives its name.
 */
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
        else showFailure(error);
      },
      failure: () => showFailure(),
    });
    fileUpload({ ...picture, url: account.url(), accept: PICTURE_TYPES, post: { proc }, json: true }, event);
  });
}

function showFailure(error = "[[The picture could not be saved. Please try again. =pbpicf]]"): void {
  hard_message(lang(error), { priority: "P0", category: "bookmark-save" });
}
