/** The emoji of tags, in the strength of our own colours. */
import "./emoji-span.css";
import { makeElement } from "../../../core/ui/index.ts";

/** Makes a span that shows an emoji. Styles know it by its text without the variation selector. */
export function createEmojiSpan(emoji: string): HTMLSpanElement {
  const span = makeElement("span", "material-emoji", emoji);
  span.dataset["emoji"] = emoji.replaceAll("\uFE0F", "");
  return span;
}
