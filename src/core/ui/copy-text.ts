/** Copies a text for somebody and says so, beside the pointer or the button. */
import "./tooltip.css";
import "./copy-tooltip.css";
import { visibleViewportRect } from "../scroll/index.ts";
import { lang } from "../texts/index.ts";
import { showOnTop } from "./top-layer.ts";

const SHOWN_TIME = 2000;
/** Room that the tooltip needs above its point, and the least distance that it keeps to the window's sides. */
const HEIGHT = 44;
const MARGIN = 6;

/** The event that asked for the copy. Whoever copied in another way passes a record with a target. */
export type CopyEvent = Partial<Pick<MouseEvent, "clientX" | "clientY" | "currentTarget" | "target">>;

export interface CopiedTooltipOptions {
  /** "element" shows the tooltip over the middle of the element and not at the pointer. */
  placement?: "pointer" | "element";
  /** For tooltips over a dialog. */
  zIndex?: number | string;
}

export interface CopyOptions extends CopiedTooltipOptions {
  /** Takes the place of the tooltip. */
  onCopied?(): void;
  /** Takes the place of the message on the console. */
  onError?(error: unknown): void;
}

/** Puts a text on the clipboard and confirms it. Resolves with whether that worked. */
export async function copyTextWithTooltip(text: string, event: CopyEvent, options: CopyOptions = {}): Promise<boolean> {
  // An event forgets its current target as soon as it has been handled.
  const { clientX, clientY, currentTarget, target } = event;
  try {
    await navigator.clipboard.writeText(text);
  } catch (error) {
    if (options.onError) options.onError(error);
    else console.error("The text could not be copied.", error);
    return false;
  }
  if (options.onCopied) options.onCopied();
  else showCopiedTooltip({ clientX, clientY, currentTarget, target }, options);
  return true;
}

/** Says for two seconds that something was copied. */
export function showCopiedTooltip(event: CopyEvent, { placement, zIndex }: CopiedTooltipOptions = {}): true {
  const tooltip = document.createElement("div");
  tooltip.id = `copy-tooltip-${Date.now()}`;
  tooltip.className = "basicTooltip copyTooltip";
  tooltip.role = "status";
  tooltip.textContent = lang("[[Copied =d6a30a]]");
  if (zIndex !== undefined) tooltip.style.zIndex = String(zIndex);

  const isAtElement = placement === "element" && (event.currentTarget ?? event.target) instanceof Element;
  const { left, top } = isAtElement ? middleOfElement(event) : pointerPosition(event);
  tooltip.classList.toggle("atElement", isAtElement);
  tooltip.classList.toggle("above", top >= HEIGHT);
  tooltip.style.left = `${left + window.scrollX}px`;
  tooltip.style.top = `${top + window.scrollY}px`;
  document.body.append(tooltip);
  showOnTop(tooltip);
  keepInView(tooltip);
  setTimeout(() => tooltip.remove(), SHOWN_TIME);
  return true;
}

function middleOfElement({ currentTarget, target }: CopyEvent): { left: number; top: number } {
  const { left, top, width } = ((currentTarget ?? target) as Element).getBoundingClientRect();
  return { left: left + width / 2, top };
}

function pointerPosition({ clientX, clientY, target }: CopyEvent): { left: number; top: number } {
  // Keys have no position.
  if (!clientX && !clientY && target instanceof Element) return target.getBoundingClientRect();
  return { left: clientX ?? 0, top: clientY ?? 0 };
}

/** Moves a tooltip that reaches over the side of the window; its arrow stays where it points. */
function keepInView(tooltip: HTMLElement): void {
  const { left, right } = tooltip.getBoundingClientRect();
  const visible = visibleViewportRect();
  const shift = Math.max(0, visible.left + MARGIN - left) + Math.min(0, visible.right - MARGIN - right);
  if (!shift) return;
  tooltip.style.marginLeft = `${shift}px`;
  tooltip.style.setProperty("--basic-tooltip-arrow-left", `calc(50% - ${shift}px)`);
}
