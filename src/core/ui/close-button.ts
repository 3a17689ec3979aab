/** The cross for closing a dialog */
import { type QChain, q } from "../q/index.ts";
import { lang } from "../texts/index.ts";

const CROSS =
  "<button type='button' class='iconButton'><svg class='glyph' viewBox='0 0 24 24' aria-hidden='true'><path d='M18 6 6 18M6 6l12 12'/></svg></button>";

/** Creates a cross. The class positions it. */
export function closeButton(className: string): QChain {
  const label = lang("[[Close =d6a062]]");
  return q(CROSS).addClass(className).attr("title", label).attr("aria-label", label).captureFocus();
}
