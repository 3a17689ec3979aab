/**
 * The names and descriptions of the built-in themes in the page's language. Only the name of the default theme is
 * translated.
 */
import { lang } from "../../core/texts/index.ts";

interface Texts {
  name: string;
  description?: string;
}

const DESCRIPTIONS: Readonly<Record<string, string>> = {
  vanilla: "[[Paper and ink, just like on day one. =thdvan]]",
  forsted: "[[Your desktop shows through. =thdfro]]",
  "space-suit": "[[Far out and quiet. =thdspa]]",
  dew: "[[A meadow before breakfast. =thddew]]",
};

/** The theme with translated texts. Themes from elsewhere don't change. */
export function localizeCuratedTheme<Theme extends Texts & { id: string; source?: string }>(theme: Theme): Theme {
  if (theme.source !== "curated" || !Object.hasOwn(DESCRIPTIONS, theme.id)) return theme;
  const name = theme.id === "vanilla" ? lang("[[Default Theme =thnvan]]") : theme.name;
  return { ...theme, name, description: lang(DESCRIPTIONS[theme.id]!) };
}
