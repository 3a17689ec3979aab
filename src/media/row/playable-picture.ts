/** A film before its player is there: its picture, and our play button on it. */
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { createEmbedSkeleton } from "../embeds/index.ts";
import type { EmbedSkeleton } from "../types/index.ts";

/** Makes the picture. A press anywhere on it plays. Where the address has none, the button stands alone. */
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
  // A press of the button comes by here, too.
  picture.addEventListener("click", play);
  return picture;
}
