/**
 * The buttons in a public collection's header: one for sharing the collection, and one that opens the visitor's own
 * bookmarks or the sign-in
 */
import { loadAvatarPreview } from "../../core/images/index.ts";
import { lang } from "../../core/texts/index.ts";
import { AppState } from "../../server/state/index.ts";
import { showShareButton } from "../publish/index.ts";

const GLYPH =
  '<svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M19 21v-2a4 4 0 0 0-4-4H9a4 4 0 0 0-4 4v2" /><circle cx="12" cy="7" r="4" /></svg>';

export function showVisitorButton(): void {
  document.querySelector("#webfeedUser")?.remove();
  const { user } = AppState.bookmarks;
  const button = document.createElement("a");
  button.id = "webfeedUser";
  button.className = "avatar basic-tooltip captureFocus";
  button.innerHTML = GLYPH;
  const path = user ? `/${user.hash}` : "/accounts";
  const label = user ? user.name || user.email : lang("[[Log in =xvhn5o]]");
  button.href = path;
  button.dataset["title"] = label;
  button.ariaLabel = label;
  void loadAvatarPreview(button, user?.icon ?? "");
  document.body.classList.toggle("signed-out", !user);
  document.querySelector(".headerActions")!.append(button);
  showShareButton(button);
}
