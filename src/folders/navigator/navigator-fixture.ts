/** For page tests: a form with a navigator and a button for saving the selection */
import "../../../tests/pages/navigator/navigator.css";
import { vi } from "vitest";
import { userEvent } from "vitest/browser";
import { installFocus } from "../../core/focus/index.ts";
import type { FolderNavigatorRecommendations, FolderRecommendationRequest } from "../../suggestions/index.ts";
import {
  defineFolderNavigator,
  FOLDER_NAVIGATOR,
  type FolderNavigatorConfig,
  type FolderNavigatorElement,
  type NavigatorLocation,
  navigatorHooks,
} from "./index.ts";

installFocus();
defineFolderNavigator();

export const LOCATIONS: readonly NavigatorLocation[] = [
  { id: 10, name: "Flat hunt" },
  { id: 42, name: "Leipzig", parentId: 10 },
  { id: 46, name: "Dresden", parentId: 10 },
  { id: 68, name: "Viewings", parentId: 42 },
  { id: 11, name: "Café" },
  { id: 12, name: "Recipes", parentId: 11 },
];

export let navigator: FolderNavigatorElement;
/** The reported paths with their events: "change", "input", and "save" for the form */
export let told: string[];

/** Opens a form. Without motion, animations end immediately. */
export function openForm(config: FolderNavigatorConfig = {}, { moves = false } = {}): void {
  delete navigatorHooks.pageRecommender;
  delete navigatorHooks.loadFolderSuggestionTranslations;
  told = [];
  document.body.className = moves ? "motionPreferenceOn" : "reducedMotion";
  document.body.innerHTML = `<form class="floating sheet"><button>Save</button><input aria-label="Notes"></form>`;
  const form = document.querySelector("form")!;
  navigator = document.createElement(FOLDER_NAVIGATOR) as FolderNavigatorElement;
  form.prepend(navigator);
  for (const type of ["change", "input"] as const) {
    navigator.addEventListener(`dovenix-folder-${type}`, ({ detail }) => told.push(`${type} ${detail.path}`));
  }
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    navigator.settle();
    told.push(`save ${navigator.folderSelection.path}`);
  });
  navigator.configure({ locations: LOCATIONS, selectedFolderId: 42, ...config });
}

export const field = (): HTMLInputElement => navigator.querySelector<HTMLInputElement>("[data-folder-nav-input]")!;
export const renamed = () => navigator.querySelector<HTMLInputElement>("[data-folder-nav-virtual-rename]");
export const path = (): string => navigator.folderSelection.path;

/** Finds a button by a part of its label. */
export function button(name: string): HTMLElement {
  const buttons = [...document.querySelectorAll("button")].filter((each) => each.checkVisibility());
  const found = buttons.find((each) => (each.ariaLabel ?? each.textContent).includes(name));
  if (!found) throw new Error(`There is no button "${name}".`);
  return found;
}

/** The rows of the open list, or undefined */
export function rows(): string[] | undefined {
  const list = document.querySelector(":is([role=listbox], [role=menu]):popover-open:not([inert])");
  const entries = list && [...list.querySelectorAll<HTMLElement>("button, p")];
  return entries?.map(
    (row) => row.dataset["folderName"] ?? (row.querySelector(`.${FOLDER_NAVIGATOR}-path-label`) ?? row).textContent,
  );
}

export const press = (keys: string): Promise<void> => userEvent.keyboard(keys);

/** Moves the focus into the field by keyboard. */
export async function enterField(): Promise<void> {
  navigator.focus();
  await press("{Enter}");
}

/** A request to a recommender, answered when the test decides */
export interface Question {
  request: FolderRecommendationRequest;
  answer(found: FolderNavigatorRecommendations | null): Promise<void>;
  fail(error?: Error): Promise<void>;
}

/** A recommendation request whose questions are collected in a list. `question` waits for one. */
export function askable() {
  const questions: Question[] = [];
  const settled = () => new Promise<void>((resolve) => setTimeout(resolve));
  const recommender = vi.fn(
    (request: FolderRecommendationRequest) =>
      new Promise<FolderNavigatorRecommendations | null>((resolve, reject) => {
        questions.push({
          request,
          answer(found) {
            resolve(found);
            return settled();
          },
          fail(error = new Error("Not yet.")) {
            reject(error);
            return settled();
          },
        });
      }),
  );
  const question = (index: number) => vi.waitUntil(() => questions[index]);
  return { recommendation: { recommender, draft: { title: "Altbau" } }, questions, question };
}
