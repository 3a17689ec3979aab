/** The emoji of tags, with the saturation of our own colors */
import "./emoji-span.css";
import { makeElement } from "../../../core/ui/index.ts";

/** Creates a span with an emoji. For styles, `data-emoji` contains it without the variation selector. */
export function createEmojiSpan(emoji: string): HTMLSpanElement {
  const span = makeElement("span", "material-emoji", emoji);
  span.dataset["emoji"] = emoji.replaceAll("\uFE0F", "");
  return span;
}
