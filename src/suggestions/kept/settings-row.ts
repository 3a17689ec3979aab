/** The switch for storing folder suggestions on this device */
import { showHardMessage } from "../../core/notices/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { addSwitchRow, installXyselect, type SettingsRow } from "../../core/ui/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import { clearFolderRecommendationCache, configureFolderRecommendationCache } from "../account/feature.ts";
import {
  isFolderRecommendationPersistenceEnabled,
  onPersistenceChoice,
  setFolderRecommendationPersistence,
} from "./keep-choice.ts";

const TEXTS = {
  notSaved: "[[Dovenix could not save this setting. Your previous choice is still active. =fri008]]",
  notKept:
    "[[This setting is on, but Dovenix could not save your folder suggestions yet. It will try again when you reopen Dovenix. =fri009]]",
  notCleared:
    "[[This setting is off, but Dovenix could not clear the folder suggestions already saved on this device. Turn this setting on and off again to retry. =fri00a]]",
};

/** Applies the user's choice. Resolves with the key of a text to show, undefined if everything worked. */
async function choose(isOn: boolean): Promise<keyof typeof TEXTS | undefined> {
  try {
    await setFolderRecommendationPersistence(account.hash, isOn);
  } catch (error) {
    console.error("The setting for folder suggestions could not be stored.", error);
    return "notSaved";
  }
  if (isOn) return (await configureFolderRecommendationCache()) ? undefined : "notKept";
  return (await clearFolderRecommendationCache()) ? undefined : "notCleared";
}

export const keptSuggestionsRow: SettingsRow = {
  page: "config",
  group: "help",
  place: 20,
  // Without encryption, a copy wouldn't be protected, so none is stored.
  isShown: () => !isPublicPage() && Boolean(account.key_check),
  async mount(holder, signal) {
    const control = addSwitchRow(holder, "folderRecommendationPersistence", {
      name: "[[Keep folder suggestions =sugkep]]",
      hint: "[[They are stored on this device and appear right away. =sugkeh]]",
    });
    const isOn = () => isFolderRecommendationPersistenceEnabled(account.hash).catch(() => false);
    const show = async () => void q(control).xyselect("value", Number(await isOn()), true);
    /** Changes run one after the other, so the last one counts. */
    let choosing: Promise<unknown> = Promise.resolve();
    const done = (value: number) => {
      choosing = choosing.then(async () => {
        const problem = await choose(value === 1);
        if (problem === "notSaved") await show();
        if (problem) showHardMessage(lang(TEXTS[problem]));
      });
    };
    installXyselect();
    q(control).xyselect({ cols: 2, value: Number(await isOn()), done });
    onPersistenceChoice(() => account.hash, show, signal);
  },
};
