/*
 * Operates the folder navigator in a browser page and checks how suggestions are requested, shown,
 * animated and selected. Most tests pass a recommendation from `askable` and then answer or fail
 * its numbered questions by hand, so they control the order in which answers arrive. The results
 * are read from the page: the status attribute, the suggested buttons, the rows and the path.
 * Where there is no recommender, `navigatorHooks.pageRecommender` takes its place.
 */
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { navigatorHooks } from "./index.ts";
import {
  askable,
  button,
  enterField,
  field,
  navigator,
  openForm,
  path,
  press,
  rows,
  told,
} from "./navigator-fixture.ts";
import type { PageRecommender } from "./navigator-hooks.ts";
import { NO_SUGGESTIONS } from "./suggestion-loader.ts";

const NONE_INSIDE = "No folders inside this location";

/** The suggested folders that can be selected */
const suggested = () =>
  [...navigator.querySelectorAll(".dovenix-folder-navigator-recommended-path:not([inert] *)")].map(
    (each) => each.querySelector(".dovenix-folder-navigator-path-label")!.textContent,
  );
const status = () => navigator.dataset["recommendationStatus"];
/**
 * The id is the label in lower case, so `name("flats")` finds the translation `categories.flats`.
 */
const name = (label: string) => ({ id: label.toLowerCase(), label });
const folders = (...ids: number[]) => ({ existingFolders: ids.map((id) => ({ id })) });

afterEach(() => {
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

it("requests suggestions once per location, and only uses the latest answer", async () => {
  const { questions, recommendation } = askable();
  openForm({ recommendation });
  expect(status()).toBe("loading");
  const requestAgain = () => navigator.setRecommendationOptions(recommendation);
  // Sets the same recommendation again during a folder change. The list expected below still has a
  // single request for Dresden itself.
  navigator.addEventListener("dovenix-folder-change", requestAgain, { once: true });
  await userEvent.click(button("Leipzig"));
  await userEvent.click(button("Dresden"));
  await enterField();
  await press("Altbau{Enter}");
  // The new folder "Altbau" has no id yet, so the third request keeps 46, the id of Dresden.
  // Altbau becomes the parent name, and Dresden moves to the ancestors.
  expect(questions.map(({ request: { currentFolderId, draft } }) => [currentFolderId, draft])).toEqual([
    [42, { title: "Altbau", parentFolderName: "Leipzig", ancestorFolderNames: ["Flat hunt"] }],
    [46, { title: "Altbau", parentFolderName: "Dresden", ancestorFolderNames: ["Flat hunt"] }],
    [46, { title: "Altbau", parentFolderName: "Altbau", ancestorFolderNames: ["Flat hunt", "Dresden"] }],
  ]);
  const heard = vi.fn();
  navigator.addEventListener("dovenix-folder-suggestions", ({ detail }) => heard(detail));
  // The latest question is answered first. The late answer and the late failure that follow must
  // change neither the page nor the number of events. Folder 999 has no button, but its id is
  // still reported in the event.
  await questions[2]!.answer({ ...folders(12, 999), newFolders: [name("Balkon")] });
  await questions[0]!.answer(folders(11));
  await questions[1]!.fail();
  expect([status(), suggested(), rows()]).toEqual(["ready", ["Recipes"], [NONE_INSIDE, "Balkon"]]);
  expect(heard.mock.calls).toEqual([
    [{ status: "ready", recommendedFolderIds: [12, 999], suggestedNames: ["Balkon"] }],
  ]);

  // Passing null removes the old suggestions at once, without waiting for an answer.
  navigator.setRecommendationOptions(null);
  expect([status(), suggested(), rows()]).toEqual(["none", [], [NONE_INSIDE]]);
});

it("moves nothing for new suggestions while a button is being pressed", async () => {
  // A press can end in any of these ways, and each must release the request that was held back.
  for (const end of ["pointerup", "contextmenu", "blur"]) {
    const { recommendation } = askable();
    openForm();
    button("Save").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    navigator.setRecommendationOptions(recommendation);
    expect(status()).not.toBe("loading");
    window.dispatchEvent(new PointerEvent(end));
    await vi.waitFor(() => expect(status()).toBe("loading"));
  }
});

it("stops moving the elements below the suggestions while a button is being pressed", async () => {
  // The original method is kept before it is replaced, because the replacement calls it. Lasting
  // 60 seconds, the animation can't end before its state is checked.
  const { animate } = Element.prototype;
  vi.spyOn(Element.prototype, "animate").mockImplementation(function (this: Element, frames) {
    return animate.call(this, frames, 60_000);
  });
  const { question, recommendation } = askable();
  openForm({ recommendation }, { moves: true });
  await (await question(0)).answer(folders(12, 46));
  // This is the change of the block's height, which moves the elements below it.
  const moving = navigator.querySelector(".dovenix-folder-navigator-recommendations")!.getAnimations()[0]!;
  button("Save").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  expect(moving.playState).toBe("paused");
  window.dispatchEvent(new PointerEvent("pointerup"));
  await vi.waitFor(() => expect(moving.playState).toBe("running"));
});

it("selects the suggestion clicked last, immediately if the form is being saved", async () => {
  const { question, recommendation } = askable();
  openForm({ recommendation }, { moves: true });
  const changes: unknown[] = [];
  navigator.addEventListener("dovenix-folder-change", ({ detail }) => changes.push(detail.recommendedPathSelected));
  await (await question(0)).answer(folders(12, 46));
  // The clicks follow each other without waiting. The path stays the same and nothing is told yet,
  // because a suggestion is selected with a delay; the repeated click must not select Dresden
  // twice.
  button("Put it in Home / Café / Recipes").click();
  button("Put it in Home / Flat hunt / Dresden").click();
  button("Put it in Home / Flat hunt / Dresden").click();
  expect([path(), told]).toEqual(["Home / Flat hunt / Leipzig", []]);
  // Saving doesn't wait for the delay: the pending selection is applied first, so the change is
  // told before the save. Recipes, clicked earlier, never causes a change.
  button("Save").click();
  expect(told).toEqual(["change Home / Flat hunt / Dresden", "save Home / Flat hunt / Dresden"]);
  expect(changes).toEqual([true]);

  await (await question(1)).answer(folders(12));
  // Typing also has to apply the pending selection first, or "Cakes" would end up in the previous
  // folder.
  button("Put it in Home / Café / Recipes").click();
  await enterField();
  await press("Cakes");
  expect([path(), field().value]).toEqual(["Home / Café / Recipes / Cakes", "Cakes"]);
});

it("creates a folder from a suggested name while the user is typing the next one", async () => {
  const { question, recommendation } = askable();
  openForm({ recommendation }, { moves: true });
  await (await question(0)).answer({ newFolders: [name("Altbau"), name("Zimmer")] });
  await userEvent.click(field());
  // Altbau becomes part of the path while the field stays ready, so the letters typed next name a
  // folder inside it.
  button("Create folder Altbau").click();
  await press("Balkon");
  expect([path(), rows()]).toEqual([
    "Home / Flat hunt / Leipzig / Altbau / Balkon",
    ["Press Enter to use this new folder name"],
  ]);
  // Enter accepts Balkon, and the two Backspaces take it back, leaving Altbau as the folder to
  // save.
  await press("{Enter}{Backspace}{Backspace}");
  button("Save").click();
  expect(told.at(-1)).toBe("save Home / Flat hunt / Leipzig / Altbau");
});

it("lists folders again if suggestions fail", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const { question, recommendation } = askable();
  openForm({ recommendation });
  await (await question(0)).answer({ ...folders(12), newFolders: [name("Altbau")] });
  await userEvent.click(field());
  expect(rows()).toEqual(["Viewings", "Altbau"]);
  await press("{ArrowDown}{ArrowDown}{Enter}");
  expect([path(), rows()]).toEqual(["Home / Flat hunt / Leipzig / Altbau", undefined]);
  // A failure keeps the suggested folder ids, so Recipes is still offered, but the name Altbau is
  // no longer among the rows.
  await (await question(1)).fail();
  expect([status(), suggested(), rows()]).toEqual(["unavailable", ["Recipes"], ["Viewings"]]);
  // When the user returns, it tries again.
  field().blur();
  await userEvent.click(field());
  await question(2);
});

it("suggests names in the page's language, except those of existing folders", async () => {
  const { question, recommendation } = askable();
  openForm({ recommendation });
  vi.spyOn(console, "warn").mockReturnValue();
  await question(0);
  // "wohnungen" repeats "Wohnungen" in another spelling, "CAFÉ" equals the location Café, and
  // "Altbau" equals a virtual folder, so only one of the four categories is left.
  const translations = {
    categories: { flats: "Wohnungen", homes: "wohnungen", cafes: "CAFÉ", rooms: "Altbau" },
    wildcards: { ideas: ["", "Ideen für $1"] },
  };
  navigatorHooks.loadFolderSuggestionTranslations = async () => translations;
  navigator.configure({ locations: [{ id: 11, name: "Café" }], virtualFolderNames: ["altbau"], recommendation });
  // In a plain replacement string, "$&" would insert the matched "$1". The expected row shows that
  // the captured text is inserted unchanged.
  const ideas = { id: "w1", label: "", wildcard: true, wildcardId: "ideas", templateIndex: 1, capture: "$& Föhr" };
  await (await question(1)).answer({ newFolders: [...["flats", "homes", "cafes", "rooms"].map(name), ideas] });
  await userEvent.click(field());
  expect(rows()).toEqual(["Café", "Wohnungen", "Ideen für $& Föhr"]);

  navigator.setRecommendationOptions(recommendation);
  // There is no category "unknown", so translating throws while the answer is being taken, and the
  // request ends as unavailable.
  await (await question(2)).answer({ newFolders: [name("unknown")] });
  expect(status()).toBe("unavailable");
  vi.spyOn(console, "error").mockReturnValue();
  // If the translations fail, loading stops before the recommender is asked, so this part waits
  // for the alert and not for a question.
  navigatorHooks.loadFolderSuggestionTranslations = () => Promise.reject(new Error("Offline"));
  navigator.setRecommendationOptions(recommendation);
  await vi.waitFor(() => expect(navigator.querySelector("[role=alert]")?.textContent).toContain("could not be loaded"));
});

it("finds folders in the page if there is no recommender, even without suggested names", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  vi.spyOn(console, "warn").mockReturnValue();
  // With neither a recommender in the request nor one for the page, the status becomes
  // unavailable.
  openForm({ recommendation: {} });
  await vi.waitFor(() => expect(status()).toBe("unavailable"));
  const recommender: PageRecommender = {
    loadFolderRecommendationModel: async () => "model",
    loadFolderRecommendationCatalog: async () => ({ categories: [] }),
    // The tools contain `categories` only once the catalog has been loaded. Recipes therefore
    // shows that the full answer was used, and Café that the one without names was.
    recommendFolderNavigatorWithTools: (_request, tools) =>
      "categories" in tools ? { ...folders(12), newFolders: [name("Altbau")] } : folders(11),
  };
  navigatorHooks.pageRecommender = recommender;
  const ask = async (expected: string) => {
    navigator.setRecommendationOptions({});
    await vi.waitFor(() => expect(status()).toBe(expected));
    return suggested();
  };
  expect(await ask("ready")).toEqual(["Recipes"]);
  recommender.loadFolderRecommendationCatalog = () => Promise.reject(new Error("Offline"));
  expect(await ask("fallback")).toEqual(["Café"]);
  // The code, not the message, makes this failure final: the suggestions disappear and the message
  // is shown to the user.
  const impossible = Object.assign(new Error("Suggestions need a newer system."), { code: NO_SUGGESTIONS });
  recommender.loadFolderRecommendationModel = () => Promise.reject(impossible);
  expect(await ask("error")).toEqual([]);
  expect(navigator.querySelector("[role=alert]")?.textContent).toBe("Suggestions need a newer system.");
});

it("animates the replacement of suggestions, ending with the latest ones", async () => {
  const { question, recommendation } = askable();
  openForm({ recommendation }, { moves: true });
  let asked = 0;
  // Waits for the answer but not for the animation, so the next suggestions can arrive while the
  // previous ones are still moving.
  const ask = async (...ids: number[]) => {
    navigator.setRecommendationOptions(recommendation);
    await (await question(++asked)).answer(folders(...ids));
  };
  await (await question(0)).answer(folders(12, 46));
  // Three answers follow in quick succession: three folders, none, then one. Whatever was skipped
  // in between, the last answer must be the one that remains.
  await ask(46, 68, 10, 11);
  await ask();
  await ask(11);
  await vi.waitFor(() => expect(suggested()).toEqual(["Café"]));
  // An empty answer has to remove the whole block with its heading, after the old button has faded
  // out.
  await ask();
  await vi.waitFor(() => expect(navigator.querySelector(".dovenix-folder-navigator-recommendations")).toBeNull());
});
