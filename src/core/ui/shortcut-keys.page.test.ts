import { afterEach, expect, it } from "vitest";
import { setLanguage } from "../texts/index.ts";
import { drawKeys } from "./shortcut-keys.ts";

const HERE = { writeLocal: false, writeCookie: false };

afterEach(() => setLanguage({ language: "en", modified: 2 }, HERE));

it("shows the keys of a shortcut with their names in the interface language", async () => {
  await setLanguage({ language: "de", modified: 2 }, HERE);
  const button = document.createElement("button");
  drawKeys(button, ["Ctrl", "Shift", "K"], "");
  expect([...button.children].map((key) => key.textContent)).toEqual(["Strg", "Umschalt", "K"]);
});
