/** The thumbnail of a video with our play button, shown before the player is loaded. */
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { createEmbedSkeleton } from "../embeds/index.ts";
import type { EmbedSkeleton } from "../types/index.ts";

/** Creates the thumbnail. Clicking anywhere on it starts the video. Without an address, only the button is shown. */
export function makePlayablePicture(address: string, skeleton: EmbedSkeleton, play: () => void): HTMLElement {
  const picture = makeElement("div", "embed-thumbnail");
  const image = makeElement("img");
  const button = makeElement("button", "embed-play-btn");
  const placeholder = createEmbedSkeleton(skeleton);
  button.type = "button";
  button.ariaLabel = lang("[[Play =mc0003]]");
  button.append(makeGlyph("M8 5v14l11-7z"));
  q(button).captureFocus();
  const settle = () => {
    placeholder.remove();
    picture.ariaBusy = "false";
  };
  image.alt = "";
  image.addEventListener("load", settle);
  image.addEventListener("error", () => {
    image.remove();
    settle();
  });
  image.src = address;
  picture.ariaBusy = "true";
  picture.append(image, button, placeholder);
  // Also handles clicks on the button
  picture.addEventListener("click", play);
  return picture;
}
