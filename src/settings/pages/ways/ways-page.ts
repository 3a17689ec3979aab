/** The page with all ways of using Dovenix, sorted for the user */
import "./ways.css";
import type { ClientKind } from "../../../../shared/protocol/index.ts";
import { type ExtensionBrowser, recommendExtension } from "../../../accounts/prompts/index.ts";
import { clientPlatformSlug, isChrome, isEdge, isFirefox, isSafari } from "../../../core/preferences/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { addSettingsGroup, makeElement, SETTINGS_PAGE_PLACES, type SettingsPage } from "../../../core/ui/index.ts";
import { callProcedure } from "../../../server/requests/index.ts";
import { isPublicPage, settingValue } from "../../../server/state/index.ts";
import { makeLinkCard } from "../link-card.ts";
import { PAGE_ICONS } from "../page-icons.ts";
import { type ArrangedWays, arrangeWays } from "./arrange-ways.ts";
import { type Way, ways } from "./ways.ts";

const GROUPS: readonly { name: keyof ArrangedWays<Way>; id: string; label?: string }[] = [
  { name: "recommended", id: "settingsWaysRecommendedGrid" },
  { name: "available", id: "settingsWaysAvailableGrid", label: "[[More ways =stwmor]]" },
  { name: "used", id: "settingsWaysUsedGrid", label: "[[What you use =stwuse]]" },
];

/** The browsers for which the extension is explained before its shop opens */
const BROWSERS: Partial<Record<ClientKind, ExtensionBrowser>> = {
  "extension-chrome": "CHROME",
  "extension-firefox": "FIREFOX",
  "extension-edge": "EDGE",
};

function makeCard(way: Way): HTMLElement {
  const { body, element } = makeLinkCard(way);
  element.classList.add("settings-way-card");
  element.dataset["settingsWayModality"] = way.modality;
  const browser = BROWSERS[way.modality];
  // Explains the extension first, with a button that leads to the shop.
  if (browser && way.address) {
    element.addEventListener("click", (event) => {
      event.preventDefault();
      const initialAnswer = settingValue("extension_recommendation");
      void recommendExtension({ browser, initialAnswer, isDialog: true, playsVideo: true });
    });
  }
  body.querySelector(".headline")!.append(makeElement("span", "settings-way-chip"));
  return element;
}

/** The page's cards and their sections */
class WaysList {
  readonly #cards = new Map(ways().map((way) => [way, makeCard(way)]));
  readonly #body: HTMLElement;

  constructor(body: HTMLElement) {
    this.#body = body;
    for (const { id, label } of GROUPS) {
      const grid = makeElement("div");
      grid.id = id;
      addSettingsGroup(body, label).append(grid);
    }
  }

  arrange(used: readonly string[]): void {
    const current = clientPlatformSlug();
    const ofBrowser = isFirefox ? "firefox" : isEdge ? "edge" : isChrome ? "chrome" : isSafari ? "safari" : "";
    const { userAgent } = navigator;
    const context = { used: new Set(used), current, ofBrowser: `extension-${ofBrowser}`, userAgent };
    const arranged = arrangeWays([...this.#cards.keys()], context);
    const chips = { recommended: "[[Recommended =stwrec]]", available: "", used: "[[Used before =wcu008]]" };
    for (const { id, name } of GROUPS) {
      const cards = arranged[name].map((way) => {
        const card = this.#cards.get(way)!;
        const chip = way.modality === current ? "[[This device =stwdev]]" : chips[name];
        card.querySelector(".settings-way-chip")!.textContent = lang(chip);
        return card;
      });
      const grid = this.#body.querySelector<HTMLElement>(`#${id}`)!;
      // Reinserting a card would remove its focus, even if it stays in the same place.
      if (cards.some((card, index) => grid.children[index] !== card)) grid.append(...cards);
      grid.parentElement!.hidden = !cards.length;
    }
  }
}

/** Asks the server with which clients the account has been opened. */
async function loadUsed(): Promise<readonly string[] | undefined> {
  const answer = await callProcedure("get_used_modalities", {}, { ofAccount: true });
  if (answer.success === "true") return answer.used_modalities;
  console.warn("The clients that have used the account are unknown.", answer);
  return undefined;
}

export const waysPage: SettingsPage = {
  name: "ways",
  place: SETTINGS_PAGE_PLACES.ways,
  label: "[[Ways to Use =wcu001]]",
  icon: PAGE_ICONS.ways,
  isShown: () => !isPublicPage(),
  mount(body) {
    const list = new WaysList(body);
    list.arrange([]);
    body.addEventListener("activated", async () => {
      const used = await loadUsed().catch((error: unknown) => {
        console.warn("The clients that have used the account could not be loaded.", error);
      });
      if (used) list.arrange(used);
    });
  },
};
