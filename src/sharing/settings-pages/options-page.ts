/** "Options" of a public collection: the effect of clicking a bookmark, and the header of its first list */
import { addSettingsGroup, makeElement } from "../../core/ui/index.ts";
import { followSetting, isOn } from "../../server/state/index.ts";
import { addNumber, addSettingSwitch, makeChoiceButtons } from "./setting-lines.ts";

export function mountOptionsPage(body: HTMLElement, signal: AbortSignal): void {
  const label = "[[A click on a bookmark =cstclk]]";
  const clicks = addSettingsGroup(body, label);
  const places = {
    details: "[[Details =cstdet]]",
    "new-tab": "[[New tab =cstntb]]",
    "current-tab": "[[This tab =cstttb]]",
  };
  const behavior = makeChoiceButtons("options.openBehavior", label, { places }, signal);
  behavior.classList.add("wide");
  const automatic = makeElement("div");
  clicks.append(behavior, automatic);
  const text = {
    name: "[[Auto-New-Tab Bookmark =d6a256]]",
    hint: "[[Open a bookmark in a new tab automatically when you click it from the list. =d6a257]]",
  };
  addSettingSwitch(automatic, "options.autoOpenBookmark", text, signal);
  followSetting(
    "options.openBehavior",
    (value) => {
      // The other two options open the address as it is.
      automatic.hidden = value === "new-tab" || value === "current-tab";
    },
    signal,
  );

  const look = addSettingsGroup(body, "[[Header and corners =csthac]]");
  const head = { name: "[[Show the header =cstshh]]", hint: "[[Icon, title and description. =cstshi]]" };
  addSettingSwitch(look, "display.showAccountBox", head, signal);
  const title = makeElement("div");
  look.append(title);
  addSettingSwitch(title, "display.showAccountHeadline", { name: "[[With its title =csttit]]" }, signal);
  followSetting(
    "display.showAccountBox",
    (value) => {
      title.hidden = !isOn(value);
    },
    signal,
  );
  const corners = { most: 30, standard: 4, unit: " px" };
  addNumber(look, "display.cornerRadius", "[[Corner radius =cstrad]]", corners, signal);
}
