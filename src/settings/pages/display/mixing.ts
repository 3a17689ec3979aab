/**
 * How the lists blend with the background: a switch that shows the twelve blend modes. With the keyboard, the switch
 * goes through all of them, from off to off, so that their looks can be compared without moving the focus.
 */
import { BLEND_MODES } from "../../../../shared/protocol/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addAccordionRow, installXyselect, makeElement, type SettingsRow } from "../../../core/ui/index.ts";
import { followSetting, mayChangeLook, previewSetting, saveSetting } from "../../../server/state/index.ts";

const SETTING = "mixBlendMode";
const OFF = "off";

type BlendMode = (typeof BLEND_MODES)[number][number];

const NAMES: Record<BlendMode, string> = {
  "color-burn": "[[Color burn =stdm01]]",
  "color-dodge": "[[Color dodge =stdm02]]",
  darken: "[[Darken =stdm03]]",
  difference: "[[Difference =stdm04]]",
  exclusion: "[[Exclusion =stdm05]]",
  "hard-light": "[[Hard light =stdm06]]",
  lighten: "[[Lighten =stdm07]]",
  luminosity: "[[Luminosity =stdm08]]",
  multiply: "[[Multiply =stdm09]]",
  overlay: "[[Overlay =stdm10]]",
  screen: "[[Screen =stdm11]]",
  "soft-light": "[[Soft light =stdm12]]",
};

/** Row by row */
const MODES: readonly BlendMode[] = BLEND_MODES.flat();
const COLUMNS = BLEND_MODES[0].length;

/** The mode that a key on the switch selects; undefined if the key has no effect */
function modeAfterKey(mode: BlendMode | undefined, isBack: boolean): BlendMode | typeof OFF | undefined {
  if (!mode) return isBack ? undefined : MODES[0];
  return MODES[MODES.indexOf(mode) + (isBack ? -1 : 1)] ?? OFF;
}

export const mixingRow: SettingsRow = {
  page: "theme",
  group: "lists",
  place: 40,
  isShown: mayChangeLook,
  mount(row, signal) {
    installXyselect();
    row.classList.add("ofPicture");
    let shown: BlendMode | undefined;
    const label = lang("[[Color mixing =stdmix]]");
    const accordion = addAccordionRow(
      row,
      { name: "[[Color Mixing Off =b3f8b8]]" },
      (isOpen) => void saveSetting(SETTING, isOpen ? MODES[0]! : OFF),
    );
    accordion.row.id = "mixSliderSelectNone";
    accordion.body.id = "mixSliderParent";
    accordion.row.setAttribute("aria-controls", accordion.body.id);
    const grid = makeElement("div", "xyselect-grid");
    grid.id = "mixSlider";
    grid.append(...MODES.map((mode) => makeElement("span", "xyselect-place", lang(NAMES[mode]))));
    accordion.body.append(grid);

    const choose = (save: typeof previewSetting | typeof saveSetting) => (column: number, line: number) => {
      shown = MODES[line * COLUMNS + column]!;
      void save(SETTING, shown);
    };
    const rows = BLEND_MODES.length;
    q(grid).xyselect({ cols: COLUMNS, rows, label, change: choose(previewSetting), commit: choose(saveSetting) });
    followSetting(
      SETTING,
      (value) => {
        const mode = MODES.find((each) => each === value);
        accordion.show(mode !== undefined);
        accordion.name.textContent = mode ? label : lang("[[Color Mixing Off =b3f8b8]]");
        if (!mode || mode === shown) return;
        shown = mode;
        const place = MODES.indexOf(mode);
        q(grid).xyselect("value", `${place % COLUMNS},${Math.floor(place / COLUMNS)}`, true);
      },
      signal,
    );

    accordion.row.addEventListener("keydown", (event) => {
      const isBack = event.key === "Backspace" || (event.key === "Enter" && event.shiftKey);
      if (!isBack && event.key !== "Enter" && event.key !== " ") return;
      event.preventDefault();
      event.stopImmediatePropagation();
      const mode = modeAfterKey(accordion.isOpen ? shown : undefined, isBack);
      if (mode) void saveSetting(SETTING, mode);
    });
  },
};
