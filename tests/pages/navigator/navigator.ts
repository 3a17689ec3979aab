/**
 * The folder navigator, with suggestions that depend on the selection: `npx vite tests/pages/navigator`. "?dim" and
 * "?light" choose a theme, "?lang=de" a language, "?reduced" turns motion off, "?large" uses 5,000 folders, and
 * "?answer=late" chooses one of the answers.
 */
import "./navigator.css";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { setLanguage } from "../../../src/core/texts/index.ts";
import {
  defineFolderNavigator,
  FOLDER_NAVIGATOR,
  type FolderNavigatorConfig,
  type FolderNavigatorElement,
  navigatorHooks,
} from "../../../src/folders/navigator/index.ts";
import type { FolderNavigatorRecommendations, FolderRecommender } from "../../../src/suggestions/index.ts";
import { sampleFolders } from "./sample-folders.ts";

const parameters = new URLSearchParams(location.search);
const isGerman = parameters.get("lang") === "de";
/**
 * The elements are expected in the page's HTML; the assertion does no check, so a missing id shows
 * up as an error at the first use of the result.
 */
const part = (id: string) => document.getElementById(id)!;

const ANSWERS = {
  ready: "at once",
  late: "after 1.5 s",
  fails: "fails",
  nothing: "has nothing to say",
  two: "two folders",
};
/**
 * The cast checks nothing. An unknown word behaves like "ready", but leaves all radio buttons
 * unchecked.
 */
let answer = (parameters.get("answer") ?? "ready") as keyof typeof ANSWERS;

const NAMES = ["Altbau", "Wohnungen", "Mietverträge", "Balkon", "Umzugsliste", "Angebote"];
const IDS = [68, 44, 46, 12, 42, 71, 72, 74];

/** Returns different folders and names for each selection, but always the same for one. */
const recommender: FolderRecommender = async ({ currentFolderId = 0, draft = {}, limit = 4 }) => {
  // Failure and null are answered before the wait, so they arrive without a delay. In an async
  // function the throw becomes a rejected promise.
  if (answer === "fails") throw new Error("The index is not ready.");
  if (answer === "nothing") return null;
  await new Promise((resolve) => setTimeout(resolve, answer === "late" ? 1500 : 60));
  const depth = draft.ancestorFolderNames?.length ?? 0;
  // Rotates the list by the selection. For folder 42 without a draft, 42 % 8 is 2: the ids start
  // at 46, and without 42 itself the first four are 46, 12, 71 and 72.
  const from = (currentFolderId + depth) % IDS.length;
  const ids = [...IDS.slice(from), ...IDS.slice(0, from)].filter((id) => id !== currentFolderId);
  // Skips at most three names and then appends the full list. At least three different names come
  // before any repetition, so the first two differ even if the parent's name is filtered out.
  const names = [...NAMES.slice(from % 4), ...NAMES].filter((name) => name !== draft.parentFolderName);
  const suggestions: FolderNavigatorRecommendations = {
    existingFolders: ids.slice(0, answer === "two" ? 2 : limit).map((id) => ({ id })),
    newFolders: names.slice(0, 2).map((label) => ({ id: label, label })),
  };
  return suggestions;
};

installPagePlugins();
for (const theme of ["dim", "light"]) {
  for (const element of [document.documentElement, document.body]) {
    element.classList.toggle(theme, parameters.has(theme));
  }
}
document.body.classList.toggle("reducedMotion", parameters.has("reduced"));
await setLanguage(
  { language: parameters.get("lang") ?? "en", modified: 1 },
  { writeLocal: false, writeCookie: false, applyDom: true },
);
// Replaces the loader with one that resolves to nothing. It is set before the element is defined,
// so no navigator can call the former one.
navigatorHooks.loadFolderSuggestionTranslations = async () => undefined;
defineFolderNavigator();

const locations = sampleFolders(isGerman ? "Startseite" : "Home", parameters.has("large"));

/**
 * Appends the element before it is configured, so it is already connected to the page by then. A
 * config with its own locations would override the shared ones.
 */
function makeNavigator(home: HTMLElement, config: FolderNavigatorConfig): FolderNavigatorElement {
  const navigator = document.createElement(FOLDER_NAVIGATOR) as FolderNavigatorElement;
  home.append(navigator);
  return navigator.configure({ locations, ...config });
}

const form = part("new-bookmark") as HTMLFormElement;
const place = form.querySelector<HTMLElement>(".place")!;
const waiting = form.querySelector<HTMLElement>(".waiting")!;
waiting.hidden = false;
waiting.querySelector("p")!.textContent = isGerman ? "Vorgeschlagene Ordner" : "Suggested folders";
/**
 * The only one of the three with recommendations at the start. Each "new" parameter in the address
 * adds one virtual folder name.
 */
const chosen = makeNavigator(place, {
  selectedFolderId: 42,
  virtualFolderNames: parameters.getAll("new"),
  recommendation: { recommender, limit: 4 },
});
// Records the initial selection; the listener below keeps the attribute up to date. The root
// folder gives "0".
place.dataset["folderId"] = String(chosen.folderSelection.parentId);
chosen.addEventListener("dovenix-folder-change", ({ detail }) => {
  place.dataset["folderId"] = String(detail.parentId);
  // The placeholder was for the first suggestions.
  waiting.remove();
});
// Stops the browser from leaving the page. settle() comes before the path is read, so the text
// shows the selection as it is after settling.
form.addEventListener("submit", (event) => {
  event.preventDefault();
  chosen.settle();
  part("saved").textContent = chosen.folderSelection.path;
});

document.querySelector("#details > .label")!.textContent = isGerman ? "Ordner" : "Folder";
/**
 * These two have no recommender, so the choice of an answer below doesn't concern them.
 */
const inDetails = makeNavigator(part("details"), { selectedFolderId: 42 });
const existing = makeNavigator(part("existing"), { selectedFolderId: 42, existingOnly: true, searchAbovePath: true });

for (const [name, words] of Object.entries(ANSWERS)) {
  const label = document.createElement("label");
  label.className = "row";
  const choice = Object.assign(document.createElement("input"), { type: "radio", name: "answer", value: name });
  choice.checked = name === answer;
  choice.addEventListener("change", () => {
    // The recommender reads this variable at each call, so it must change before the options are
    // set again. The function passed is the same one as before.
    answer = name as keyof typeof ANSWERS;
    chosen.setRecommendationOptions({ recommender, limit: 4 });
  });
  label.append(choice, words);
  part("choices").append(label);
}
Object.assign(window, { chosen, inDetails, existing, locations });
document.body.dataset["ready"] = "";
