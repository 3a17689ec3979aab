import { readdirSync, readFileSync } from "node:fs";
import { expect, it } from "vitest";

/** These files override all layers on purpose, or belong to shadow roots, which the page's rules don't reach. */
const OUTSIDE = [
  "src/accounts/onboarding/progress.css",
  "src/core/page-plugins/effects.css",
  "src/core/public-entrance-header/header.css",
  "src/core/scroll/thumbs.css",
  "src/core/styles/fonts.css",
  "src/core/styles/utilities.css",
  "src/core/ui/color-picker/color-picker.css",
  "src/lists/strip/panel-strip.css",
  "src/reminders/reminder-calendar.css",
];

/** A rule outside all layers would override those of every subsystem. */
it("has every style rule in a layer", () => {
  const files = ["src", "desktop/onboarding"].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: "utf8" }).map((name) => `${folder}/${name.replaceAll("\\", "/")}`),
  );
  const isOutside = (file: string) => {
    const text = readFileSync(file, "utf8").replace(/\/\*.*?\*\//gs, "");
    return text.split("\n").some((line) => /^[^\s}@]/.test(line) || /^@(?!layer|import|property)/.test(line));
  };
  expect(files.filter((file) => file.endsWith(".css") && isOutside(file)).sort()).toEqual(OUTSIDE);
});
