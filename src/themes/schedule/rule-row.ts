/** One line of the schedule: its start time, theme, brightness, and whether it is active. The editor owns the lines. */
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph } from "../../core/ui/index.ts";
import { getCuratedThemePreviewUrl, localizeCuratedTheme, type ThemeLibraryEntry } from "../library/index.ts";
import type { ThemeScheduleRule } from "./rules.ts";

/** The themes whose names and pictures the rules show. A list is missing until it has been loaded. */
export interface ScheduleThemes {
  curated?: readonly ThemeLibraryEntry[];
  userSaved?: readonly ThemeLibraryEntry[];
}

export interface RuleRow {
  element: HTMLElement;
  /** Kept up to date with the controls */
  rule: ThemeScheduleRule;
  /** Shows the rule's theme with the available data. */
  showTheme(themes: ScheduleThemes): void;
}

export interface RuleRowActions {
  changed(): void;
  chooseTheme(): void;
  remove(): void;
}

const BRIGHTNESS = {
  "": "[[No brightness change =thm154]]",
  dark: "[[Dark =thbrda]]",
  dim: "[[Dim =thbrdi]]",
  light: "[[Light =thbrli]]",
};
const REMOVE = "M18 6 6 18M6 6l12 12";

const listOf = (rule: ThemeScheduleRule, themes: ScheduleThemes) =>
  rule.themeSource === "user-saved" ? themes.userSaved : themes.curated;

/** The text for a rule's theme. Until the list has been loaded, it only says where the theme comes from. */
function describeScheduleRuleTheme(rule: ThemeScheduleRule, themes: ScheduleThemes): { text: string; isGone: boolean } {
  if (!rule.themeId) return { text: lang("[[No theme =thsnon]]"), isGone: false };
  const theme = listOf(rule, themes)?.find(({ id }) => id === rule.themeId);
  if (theme) return { text: localizeCuratedTheme(theme).name, isGone: false };
  if (listOf(rule, themes)) return { text: `${lang("[[Unavailable theme =thm285]]")}: ${rule.themeId}`, isGone: true };
  return {
    text: lang(rule.themeSource === "user-saved" ? "[[My Themes =thm104]]" : "[[Dovenix Themes =thm103]]"),
    isGone: false,
  };
}

function makeThumb(theme: ThemeLibraryEntry | undefined): HTMLElement {
  const thumb = makeElement("span", "themeThumb");
  const address = theme?.previewDataUrl || (theme?.source === "curated" ? getCuratedThemePreviewUrl(theme) : "");
  thumb.classList.toggle("is-missing", !address);
  if (!address) return thumb;
  const image = makeElement("img");
  image.alt = "";
  image.addEventListener(
    "error",
    () => {
      image.remove();
      thumb.classList.add("is-missing");
    },
    { once: true },
  );
  image.src = address;
  thumb.append(image);
  return thumb;
}

/** Creates the line of a rule, which updates the rule when it is edited. */
export function makeRuleRow(stored: ThemeScheduleRule, { changed, chooseTheme, remove }: RuleRowActions): RuleRow {
  const rule = { ...stored };
  const element = makeElement("div", "theme-schedule-rule");
  element.dataset["ruleId"] = rule.id;

  const time = makeElement("input", "captureFocus");
  Object.assign(time, { type: "time", value: rule.time, required: true, ariaLabel: lang("[[Time =thm337]]") });
  time.addEventListener("change", () => {
    // Clearing the field doesn't change the time.
    if (time.value) rule.time = time.value;
    else time.value = rule.time;
    changed();
  });

  const theme = makeElement("button", "themeRuleTheme captureFocus");
  theme.type = "button";
  theme.addEventListener("click", chooseTheme);

  const around = makeElement("span", "themeRuleBrightness");
  around.dataset["same"] = lang("[[Same =thssam]]");
  const brightness = makeElement("select", "captureFocus");
  brightness.ariaLabel = lang("[[Brightness =thbrig]]");
  for (const [value, text] of Object.entries(BRIGHTNESS)) brightness.append(new Option(lang(text), value));
  brightness.value = rule.brightness;
  brightness.addEventListener("change", () => {
    rule.brightness = brightness.value as ThemeScheduleRule["brightness"];
    changed();
  });
  around.append(brightness);

  const switchAround = makeElement("div");
  const enabled = makeElement("div", "switch");
  switchAround.append(enabled);

  const actions = makeElement("div", "theme-schedule-rule-actions");
  const cross = makeElement("button", "iconButton small captureFocus basic-tooltip");
  cross.type = "button";
  cross.ariaLabel = lang("[[Remove =d6a1f0]]");
  cross.dataset["title"] = cross.ariaLabel;
  cross.append(makeGlyph(REMOVE));
  // The second click of a double click would remove the next time.
  cross.addEventListener("click", ({ detail }) => detail === 2 || remove());
  actions.append(cross);

  element.append(time, theme, around, switchAround, actions);
  const done = (place: number) => {
    rule.enabled = place === 1;
    changed();
  };
  q(enabled).xyselect({ cols: 2, value: rule.enabled ? 1 : 0, label: lang("[[Enabled =thm158]]"), done });

  const showTheme = (themes: ScheduleThemes) => {
    const { isGone, text } = describeScheduleRuleTheme(rule, themes);
    theme.dataset["themeSource"] = rule.themeSource;
    theme.dataset["themeId"] = rule.themeId;
    theme.ariaLabel = `${lang("[[Theme =thm338]]")}: ${text}`;
    theme.toggleAttribute("data-unavailable", isGone);
    element.classList.toggle("theme-schedule-rule-unavailable", isGone);
    theme.replaceChildren(
      makeThumb(listOf(rule, themes)?.find(({ id }) => id === rule.themeId)),
      makeElement("span", "", text),
    );
  };
  return { element, rule, showTheme };
}
