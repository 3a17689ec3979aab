/** The cross in the corner of dialogs. */
import { type QChain, q } from "../q/index.ts";
import { lang } from "../texts/index.ts";

const CROSS =
  "<button type='button' class='iconButton'><svg class='glyph' viewBox='0 0 24 24' aria-hidden='true'><path d='M18 6 6 18M6 6l12 12'/></svg></button>";

/** Makes a cross with the class that places it. */
export function closeButton(className: string): QChain {
  const label = lang("[[Close =d6a062]]");
  return q(CROSS).addClass(className).attr("title", label).attr("aria-label", label).captureFocus();
}
