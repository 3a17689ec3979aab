/**
 * Saves all account settings. The page uses a new value immediately; it is sent after a short delay, so that only the
 * last of several choices goes out. If the server refuses a value, it is reverted in the page and in every control. If
 * the server can't be reached, the value stays and is sent again later.
 */
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { announceAccountChange } from "./account-changes.ts";
import {
  type AnySetting,
  announceSavedSetting,
  confirmChoice,
  confirmedValue,
  forgetChoices,
  markChoiceSent,
  recordChoiceTime,
  removeChoice,
  setChoice,
  setChoices,
} from "./setting-values.ts";
import { MAX_SAVE_WAIT, retrySavesLater, type UnsavedHolder } from "./unsaved.ts";

/** `undefined` resets a setting to its default. Only settings of collections support this. */
export type SettingChoice = number | string | undefined;

/** "dropped": there will be no answer, and no message is needed. */
export type SendResult = "saved" | "refused" | "unreached" | "dropped";

export interface SaveSettingOptions {
  /** False if the user hasn't chosen this just now; failures are then not reported. */
  reportsFailure?: boolean;
  /** The choice is also stored on the device, so it stays even if the server refuses it. */
  stays?: boolean;
}

/** In milliseconds, between the last choice and its request */
const SAVE_DELAY = 1000;

/** The last choice for a setting, until the server has answered */
interface Choice extends SaveSettingOptions {
  value: SettingChoice;
  /** It belongs to a larger change, such as a theme. */
  isTogether: boolean;
  /** It was made after the last request was sent. */
  isWaiting: boolean;
  /** The delay is over. */
  isDue: boolean;
  timer?: ReturnType<typeof setTimeout>;
  underWay?: Promise<void>;
  /** What the caller of `saveSetting` waits for */
  decision: Decision;
}

interface Decision {
  promise: Promise<SendResult>;
  resolve(result: SendResult): void;
}

function awaitDecision(): Decision {
  let resolve: Decision["resolve"] = () => {};
  const promise = new Promise<SendResult>((decide) => {
    resolve = decide;
  });
  return { promise, resolve };
}

const choices = new Map<AnySetting, Choice>();
/** Settings whose control is being dragged */
const moved = new Set<AnySetting>();

let sendSetting: ((name: AnySetting, value: SettingChoice) => Promise<SendResult>) | undefined;

/** Sets the function that sends a setting to the server. */
export function installSettingSender(send: NonNullable<typeof sendSetting>): void {
  sendSetting = send;
}

/** Uses a value in the page without saving it, for example while a slider is being dragged. */
export function previewSetting(name: AnySetting, value: SettingChoice): void {
  moved.add(name);
  setChoice(name, value);
}

/** Ends a preview without a choice, and restores the value from before. */
export function endPreview(name: AnySetting): void {
  if (!moved.delete(name)) return;
  const choice = choices.get(name);
  if (choice) setChoice(name, choice.value);
  else removeChoice(name);
}

/**
 * Uses a value immediately, and saves it after a second without further changes. Resolves with whether the last value
 * was saved; false also means that the server couldn't be reached, and the value will be sent again.
 */
export async function saveSetting(
  name: AnySetting,
  value: SettingChoice,
  { stays = false, reportsFailure = true }: SaveSettingOptions = {},
): Promise<boolean> {
  moved.delete(name);
  // If the device stores the choice as well, the time of the latest choice matters, even if the value is the same.
  if (!choices.has(name) && !stays && value === confirmedValue(name)) {
    removeChoice(name);
    return true;
  }
  setChoice(name, value);
  const choice = choose(name, value, { stays, reportsFailure, isTogether: false });
  choice.timer = setTimeout(() => void send(name, choice), SAVE_DELAY);
  return (await choice.decision.promise) === "saved";
}

/** Registers a choice that the page already uses, and that has to be sent. */
function choose(
  name: AnySetting,
  value: SettingChoice,
  options: Required<SaveSettingOptions> & Pick<Choice, "isTogether">,
): Choice {
  recordChoiceTime(name);
  const made = { value, ...options, isWaiting: true, isDue: false };
  const choice: Choice = Object.assign(choices.get(name) ?? { decision: awaitDecision() }, made);
  choices.set(name, choice);
  clearTimeout(choice.timer);
  void announceAccountChange("settings", { name, value, isSaved: false, isTogether: options.isTogether }, true);
  return choice;
}

/**
 * Applies several choices that belong together, and sends all of them at once. Returns a promise for each, which
 * resolves with the server's decision, however long the server can't be reached. The caller reports failures.
 */
export function saveTogether(values: ReadonlyMap<AnySetting, SettingChoice>): Map<AnySetting, Promise<SendResult>> {
  for (const name of values.keys()) moved.delete(name);
  setChoices(values);
  const made = [...values].map(
    ([name, value]) => [name, choose(name, value, { stays: false, reportsFailure: false, isTogether: true })] as const,
  );
  return new Map(
    made.map(([name, choice]) => {
      void send(name, choice);
      return [name, finalResult(choice)];
    }),
  );
}

async function finalResult(choice: Choice): Promise<SendResult> {
  let result: SendResult;
  do result = await choice.decision.promise;
  while (result === "unreached");
  return result;
}

/**
 * Sends all waiting choices now, and resolves with whether all of them were accepted. After a while it resolves with
 * false, even if the server hasn't answered yet.
 */
export async function sendSettings(): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise<false>((resolve) => {
    timer = setTimeout(() => {
      showSaveDelayed();
      resolve(false);
    }, MAX_SAVE_WAIT);
  });
  const isSaved = await Promise.race([sendWaiting(), patience]);
  clearTimeout(timer);
  return isSaved;
}

async function sendWaiting(): Promise<boolean> {
  const results = await Promise.all(
    [...choices].map(([name, choice]) => {
      const { promise } = choice.decision;
      void send(name, choice);
      return promise;
    }),
  );
  return results.every((result) => result === "saved");
}

function send(name: AnySetting, choice: Choice): Promise<void> {
  clearTimeout(choice.timer);
  choice.isDue = choice.isWaiting;
  choice.underWay ??= sendAll(name, choice).finally(() => {
    choice.underWay = undefined;
  });
  return choice.underWay;
}

/** Sends a choice, and all choices that become due before its answer. */
async function sendAll(name: AnySetting, choice: Choice): Promise<void> {
  let result: SendResult = "dropped";
  while (choice.isDue) {
    const { value } = choice;
    choice.isWaiting = choice.isDue = false;
    markChoiceSent(name);
    result = await sendSetting!(name, value);
    // The account was closed.
    if (choices.get(name) !== choice) return;
    if (result === "saved") confirmChoice(name, value);
  }
  // A newer choice is still waiting for its delay.
  if (choice.isWaiting) return;
  if (result === "unreached") {
    choice.isWaiting = true;
    choice.decision.resolve(result);
    choice.decision = awaitDecision();
    if (choice.reportsFailure) showSaveDelayed();
    // Report this only once, however often it fails.
    choice.reportsFailure = false;
    retrySavesLater();
    return;
  }
  choices.delete(name);
  if (result !== "saved" && choice.stays) confirmChoice(name, choice.value);
  if (!moved.has(name)) removeChoice(name);
  if (result === "saved") void announceSavedSetting(name, true, choice.isTogether);
  else if (result === "refused" && choice.reportsFailure) {
    const text = choice.stays
      ? "[[Dovenix’s server could not save your choice. It still applies on this device. =sv1own]]"
      : "[[Dovenix could not save this setting. Your previous choice is still active. =fri008]]";
    showHardMessage(lang(text));
  }
  choice.decision.resolve(result);
}

function showSaveDelayed(): void {
  showHardMessage(
    lang("[[Dovenix can’t reach its server. Your choice applies here and will be saved as soon as possible. =sv1net]]"),
  );
}

/** Lets the page wait for unsaved settings before it closes. Requests under way are counted separately. */
export const unsavedSettings: UnsavedHolder = {
  count: () => [...choices.values()].filter(({ isWaiting }) => isWaiting).length,
  save: sendWaiting,
  drop() {
    for (const { decision, timer } of choices.values()) {
      clearTimeout(timer);
      decision.resolve("dropped");
    }
    choices.clear();
    moved.clear();
    forgetChoices();
  },
};
