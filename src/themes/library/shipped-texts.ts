/** How our own themes are called and described in the language of the page. Names stay as they are, but for the default one. */
import { lang } from "../../core/texts/index.ts";

interface Texts {
  name: string;
  description?: string;
}

const DESCRIPTIONS: Readonly<Record<string, string>> = {
  vanilla: "[[Paper and ink, as on the first day. =thdvan]]",
  forsted: "[[Your desktop shines through. =thdfro]]",
  "space-suit": "[[Far out and quiet. =thdspa]]",
  dew: "[[A meadow before breakfast. =thddew]]",
};

/** The theme with texts for people. Themes from elsewhere come back as they are. */
export function localizeCuratedTheme<Theme extends Texts & { id: string; source?: string }>(theme: Theme): Theme {
  if (theme.source !== "curated" || !Object.hasOwn(DESCRIPTIONS, theme.id)) return theme;
  const name = theme.id === "vanilla" ? lang("[[Default Theme =thnvan]]") : theme.name;
  return { ...theme, name, description: lang(DESCRIPTIONS[theme.id]!) };
}
