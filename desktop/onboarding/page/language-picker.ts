/** The button in the onboarding page that shows the language and opens a list of languages. */
import type { LanguageCode } from "../../../shared/language/index.ts";
import { Menu } from "../../../src/core/ui/index.ts";
import { part } from "./part.ts";
import { activeLanguage } from "./texts.ts";

/** The name of each language in that language, so that users recognize theirs */
const LANGUAGE_PICKER_OPTIONS: readonly { code: LanguageCode; name: string; flag: string }[] = [
  { code: "en", name: "English", flag: "./assets/language/us.webp" },
  { code: "de", name: "Deutsch", flag: "./assets/language/de.webp" },
  { code: "fr", name: "Français", flag: "./assets/language/fr.webp" },
  { code: "es", name: "Español", flag: "./assets/language/es.webp" },
];

function makeOption({ code, flag, name }: (typeof LANGUAGE_PICKER_OPTIONS)[number]): HTMLButtonElement {
  const option = document.createElement("button");
  option.type = "button";
  option.className = "language-option";
  option.role = "option";
  option.lang = code;
  option.translate = false;
  option.dataset["lang"] = code;
  const image = document.createElement("img");
  image.className = "flag";
  image.src = flag;
  image.alt = "";
  option.append(image, name);
  return option;
}

/** Fills the picker. Returns a function that shows the active language in it. */
export function bindLanguagePicker(choose: (language: LanguageCode) => void): () => void {
  const frame = part("languageOptions");
  const options = LANGUAGE_PICKER_OPTIONS.map(makeOption);
  for (const option of options) {
    option.addEventListener("click", () => choose(option.dataset["lang"] as LanguageCode));
  }
  frame.append(...options);
  new Menu(part("languageSelect"), { frame, role: "listbox", focusAfterClick: false }).bind();

  return () => {
    const active = LANGUAGE_PICKER_OPTIONS.find(({ code }) => code === activeLanguage())!;
    part<HTMLImageElement>("languageSelectFlag").src = active.flag;
    part("languageSelectLabel").textContent = active.name;
    for (const option of options) {
      const isActive = option.dataset["lang"] === active.code;
      option.classList.toggle("active", isActive);
      option.ariaSelected = String(isActive);
    }
  };
}
