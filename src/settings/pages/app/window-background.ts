/**
 * The transparency of the window, its native material, and the opacity of the picture in it. While a slider is moved,
 * only the page shows the change; the window follows when it is released.
 */
import {
  type DesktopSettings,
  type DesktopWindowAppearance,
  desktopAppearanceSnapshot,
  isMacPage,
  type SettingsInput,
  type VIBRANCY_MATERIALS,
} from "../../../../shared/desktop/index.ts";
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addSettingsRow, addSwitchRow, addToggleRow, installXyselect, makeElement } from "../../../core/ui/index.ts";
import { applyDesktopPageAppearance } from "../../../desktop/index.ts";

type Material = (typeof VIBRANCY_MATERIALS)[number];

const COLUMNS = 3;
/** From left to right, row by row */
const MATERIALS: readonly (readonly [Material, string])[] = [
  ["hud", "[[Bright =zlag8g]]"],
  ["popover", "[[Floating =bwaijg]]"],
  ["under-window", "[[Window =apmatw]]"],
  ["titlebar", "[[Title bar =apmatt]]"],
  ["selection", "[[Subtle =dhzm4w]]"],
  ["menu", "[[Menu =apmatm]]"],
  ["sidebar", "[[Sidebar =apmatb]]"],
  ["header", "[[Header =apmath]]"],
  ["fullscreen-ui", "[[Full screen =apmatf]]"],
];

const percent = (value: number) => `${value}%`;

/** The mode to store for a look that the page already shows */
function appearanceMode({ backdropBlur, transparency }: DesktopWindowAppearance): DesktopWindowAppearance["mode"] {
  if (backdropBlur) return "blur";
  return transparency > 0 ? "transparent" : "solid";
}

/** Adds the controls. Returns the function that shows the given settings, or by default the page's initial look. */
export function bindDesktopAppearanceControls(
  group: HTMLElement,
  save: (updates: Partial<DesktopSettings>) => unknown,
): (source: SettingsInput | DesktopWindowAppearance) => void {
  installXyselect();
  let shown = desktopAppearanceSnapshot({});

  /** Shows a change without storing it. */
  const preview = (change: Partial<DesktopWindowAppearance>) => {
    shown = { ...shown, ...change };
    shown.mode = appearanceMode(shown);
    applyDesktopPageAppearance(shown);
  };

  const control = addSwitchRow(group, "desktopWindowBackgroundSlider", { name: "[[See-through =apseet]]" });
  control.parentElement!.id = "desktopWindowBackgroundSliderParent";
  q(control).xyselect({
    cols: 2,
    done: (value) => save({ desktopWindowBackgroundEnabled: value === 1 }),
  });
  const inner = makeElement("div", "settingsInner");
  inner.id = "desktopWindowBackgroundControls";
  group.append(inner);

  const addLine = (
    id: string,
    name: string,
    field: "transparency" | "backgroundImageOpacity",
    updates: () => Partial<DesktopSettings>,
  ) => {
    const status = makeElement("span", "settingsValue");
    status.id = `${id}Status`;
    const line = makeElement("div", "xyselect-line");
    line.id = `${id}Slider`;
    addSettingsRow(inner, { name }, status, line);
    q(line).xyselect({
      cols: 101,
      label: lang(name),
      text: percent,
      change(value) {
        preview({ [field]: value });
        status.textContent = percent(value);
      },
      done: () => save(updates()),
    });
    return (value: number) => {
      status.textContent = percent(value);
      q(line).xyselect("value", value, true);
    };
  };
  const showTransparency = addLine("desktopWindowTransparency", "[[Transparency =aptran]]", "transparency", () => ({
    desktopAppearanceMode: appearanceMode(shown),
    desktopWindowTransparency: shown.transparency,
  }));
  const showOpacity = addLine("desktopBackgroundImageOpacity", "[[Picture =appict]]", "backgroundImageOpacity", () => ({
    desktopBackgroundImageOpacity: shown.backgroundImageOpacity,
  }));

  const blur = addToggleRow(inner, { name: "[[Window Blur =d7db03]]" });
  blur.row.addEventListener("click", () => {
    preview({ backdropBlur: !shown.backdropBlur });
    showBlur();
    void save({
      desktopAppearanceMode: shown.mode,
      desktopBackdropBlur: shown.backdropBlur,
      desktopWindowTransparency: shown.transparency,
    });
  });
  const picker = makeElement("div", "xyselect-grid");
  picker.id = "desktopVibrancyMaterialPicker";
  picker.append(...MATERIALS.map(([, label]) => makeElement("span", "xyselect-place", lang(label))));
  inner.append(picker);
  q(picker).xyselect({
    cols: COLUMNS,
    rows: MATERIALS.length / COLUMNS,
    value: "0,0",
    label: lang("[[Material =apmate]]"),
    change(column: number, row: number) {
      const [material] = MATERIALS[row * COLUMNS + column]!;
      shown.vibrancyMaterial = material;
      void save({ desktopVibrancyMaterial: material });
    },
  });
  const showBlur = () => {
    const { backdropBlur } = shown;
    blur.row.ariaPressed = String(backdropBlur);
    blur.name.textContent = `${lang("[[Window Blur =d7db03]]")} ${lang(backdropBlur ? "[[On =bfed55]]" : "[[Off =b724ea]]")}`;
    // Other systems have only one kind of blur.
    picker.hidden = !backdropBlur || !isMacPage();
  };

  return function showDesktopAppearance(source) {
    shown = desktopAppearanceSnapshot(source);
    // Both values must be set silently, because otherwise showing them would save them.
    q(control).xyselect("value", shown.enabled ? 1 : 0, true);
    inner.hidden = !shown.enabled;
    showBlur();
    const place = MATERIALS.findIndex(([material]) => material === shown.vibrancyMaterial);
    q(picker).xyselect("value", `${place % COLUMNS},${Math.floor(place / COLUMNS)}`, true);
    showOpacity(shown.backgroundImageOpacity);
    showTransparency(shown.transparency);
    applyDesktopPageAppearance(shown);
  };
}
