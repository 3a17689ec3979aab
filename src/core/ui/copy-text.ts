/** Copies a text and confirms that next to the pointer or the button. */
import "./tooltip.css";
import "./copy-tooltip.css";
import { visibleViewportRect } from "../scroll/index.ts";
import { lang } from "../texts/index.ts";
import { showOnTop } from "./top-layer.ts";

const SHOWN_TIME = 2000;
/** The space that the tooltip needs above its position, and its minimum distance from the window's sides */
const HEIGHT = 44;
const MARGIN = 6;

/** The event that caused the copy. If there is none, pass an object with a target. */
export type CopyEvent = Partial<Pick<MouseEvent, "clientX" | "clientY" | "currentTarget" | "target">>;

export interface CopiedTooltipOptions {
  /** "element" centers the tooltip above the element instead of the pointer. */
  placement?: "pointer" | "element";
  /** For tooltips above a dialog */
  zIndex?: number | string;
}

export interface CopyOptions extends CopiedTooltipOptions {
  /** Called instead of showing the tooltip. */
  onCopied?(): void;
  /** Called instead of logging the error. */
  onError?(error: unknown): void;
}

/** Copies a text to the clipboard and confirms that. Resolves with whether it succeeded. */
export async function copyTextWithTooltip(text: string, event: CopyEvent, options: CopyOptions = {}): Promise<boolean> {
  // `currentTarget` is reset once the event has been handled.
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

/** Confirms for two seconds that something was copied. */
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
  // Keyboard events have no position.
  if (!clientX && !clientY && target instanceof Element) return target.getBoundingClientRect();
  return { left: clientX ?? 0, top: clientY ?? 0 };
}

/** Moves a tooltip that extends beyond the window. Its arrow keeps pointing to the same position. */
function keepInView(tooltip: HTMLElement): void {
  const { left, right } = tooltip.getBoundingClientRect();
  const visible = visibleViewportRect();
  const shift = Math.max(0, visible.left + MARGIN - left) + Math.min(0, visible.right - MARGIN - right);
  if (!shift) return;
  tooltip.style.marginLeft = `${shift}px`;
  tooltip.style.setProperty("--basic-tooltip-arrow-left", `calc(50% - ${shift}px)`);
}
