/**
 * The size and position of the overlay on the screen, as small drawings. The first click selects one, the second
 * applies it.
 */
import { type DesktopOverlaySize, type DesktopSettings, OVERLAY_SIZES } from "../../../../shared/desktop/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addSettingsRow, makeElement } from "../../../core/ui/index.ts";

interface Size {
  readonly label: string;
  /** The part of the screen that it covers, in percent */
  readonly share?: number;
  /** Its position in a drawing of 56 by 35: the distances from the edges */
  readonly inset: string;
}

/** In displayed order */
const SIZES: Readonly<Record<DesktopOverlaySize, Size>> = {
  compact: { label: "[[Compact =d7db0e]]", share: 62, inset: "7px 11px" },
  default: { label: "[[Default =d7db0c]]", inset: "5px 7px" },
  large: { label: "[[Large =d7db0d]]", share: 92, inset: "3px 4px" },
  full: { label: "[[Full =d7db0f]]", share: 98, inset: "2px" },
  "left-sidebar": { label: "[[Left =apleft]]", share: 38, inset: "2px 34px 2px 2px" },
  "right-sidebar": { label: "[[Right =aprght]]", share: 38, inset: "2px 2px 2px 34px" },
  "top-half": { label: "[[Top Half =d7db0h]]", share: 50, inset: "2px 2px 17px" },
  "bottom-half": { label: "[[Bottom Half =d7db0i]]", share: 50, inset: "17px 2px 2px" },
};

function normalizeSize(size: unknown): DesktopOverlaySize {
  return OVERLAY_SIZES.find((known) => known === size) ?? "default";
}

function sizeLabel(size: DesktopOverlaySize): string {
  const { label, share } = SIZES[size];
  return `${lang(label)} | ${share ? `${share}%` : lang("[[Original size =9x2c6a]]")}`;
}

/**
 * Adds the buttons for the sizes. `save` changes desktop settings and resolves with the stored ones, undefined if that
 * failed. Returns a function that shows the size in the given settings.
 */
export function bindOverlaySizeButtons(
  group: HTMLElement,
  save: (updates: Partial<DesktopSettings>) => Promise<DesktopSettings | undefined>,
): (settings: DesktopSettings) => void {
  const value = makeElement("span", "settingsValue");
  addSettingsRow(group, { name: "[[Size =apsize]]", hint: "[[Click a size twice to use it. =aptwic]]" }, value);
  const holder = makeElement("div", "overlaySizes");
  let current: DesktopOverlaySize = "default";
  let pending: DesktopOverlaySize | undefined;
  let isSaving = false;

  const mark = () => {
    value.textContent = sizeLabel(current);
    for (const [size, button] of buttons) {
      const isPending = size === pending && size !== current;
      button.ariaPressed = String(size === current);
      button.classList.toggle("pending", isPending);
      button.classList.toggle("saving", isPending && isSaving);
    }
  };
  const showOverlaySize = ({ desktopOverlaySize }: DesktopSettings) => {
    current = normalizeSize(desktopOverlaySize);
    pending = undefined;
    mark();
  };
  const choose = async (size: DesktopOverlaySize) => {
    if (isSaving) return;
    if (size === current || size !== pending) {
      pending = size === current ? undefined : size;
      mark();
      return;
    }
    isSaving = true;
    mark();
    try {
      const settings = await save({ desktopOverlaySize: size });
      if (settings) showOverlaySize(settings);
    } finally {
      isSaving = false;
      mark();
    }
  };
  const buttons = Object.entries(SIZES).map(([name, { inset, label }]) => {
    const size = name as DesktopOverlaySize;
    const button = makeElement("button", "overlaySize captureFocus");
    button.type = "button";
    button.dataset["overlaySize"] = size;
    const drawing = makeElement("span");
    drawing.style.setProperty("--window", inset);
    button.append(drawing, makeElement("span", "", lang(label)));
    button.addEventListener("click", () => void choose(size));
    return [size, button] as const;
  });
  holder.append(...buttons.map(([, button]) => button));
  group.append(holder);
  mark();
  return showOverlaySize;
}
