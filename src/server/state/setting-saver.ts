/**
 * The one saver of all account settings. The page follows a choice at once; the request leaves after a moment of rest, and
 * brings only the last choice. What the server refuses is taken back, in the page and in every control; what doesn't reach it
 * stays, and goes out again by itself.
 */
import { showHardMessage } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { announceAccountChange } from "./account-changes.ts";
import {
  type AnySetting,
  confirmChoice,
  confirmedValue,
  expectNews,
  forgetChoices,
  layChoice,
  layChoices,
  liftChoice,
  stampChoice,
  tellOfSaved,
} from "./setting-values.ts";
import { LONGEST_WAIT, saveAgainLater, type UnsavedHolder } from "./unsaved.ts";

/** `undefined` takes a choice back: the standard holds again. Only collections know that. */
export type SettingChoice = number | string | undefined;

/** "dropped": nobody will answer, and nobody is to be told. */
export type SendResult = "saved" | "refused" | "unreached" | "dropped";

export interface SaveSettingOptions {
  /** False where nobody has chosen it just now: a failure is told to nobody. */
  tells?: boolean;
  /** The device holds the choice as well, so that it stays even if the server refuses it. */
  stays?: boolean;
}

/** How long a choice rests before it goes out, in milliseconds. */
const REST = 1000;

/** The last choice of one setting, from the moment it was made until the server has decided. */
interface Choice extends SaveSettingOptions {
  value: SettingChoice;
  /** It was made with others that belong to it. */
  isTogether: boolean;
  /** It was made since the last request left. */
  isWaiting: boolean;
  /** It has rested enough. */
  isDue: boolean;
  timer?: ReturnType<typeof setTimeout>;
  underWay?: Promise<void>;
  /** Whoever has chosen waits for this. */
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
/** Settings whose control is being moved. */
const moved = new Set<AnySetting>();

let sendSetting: ((name: AnySetting, value: SettingChoice) => Promise<SendResult>) | undefined;

/** Hands over the way to the server. */
export function installSettingSender(send: NonNullable<typeof sendSetting>): void {
  sendSetting = send;
}

/** While the hand still moves: the page follows, nothing is saved. */
export function previewSetting(name: AnySetting, value: SettingChoice): void {
  moved.add(name);
  layChoice(name, value);
}

/** The hand has let go without a choice: what held before holds again. */
export function endPreview(name: AnySetting): void {
  if (!moved.delete(name)) return;
  const choice = choices.get(name);
  if (choice) layChoice(name, choice.value);
  else liftChoice(name);
}

/**
 * Has the page follow a choice at once, and saves it after a second of rest. Resolves whether the last choice of that time was
 * saved; false also when the server can't be reached, and the choice will go out again.
 */
export async function saveSetting(
  name: AnySetting,
  value: SettingChoice,
  { stays = false, tells = true }: SaveSettingOptions = {},
): Promise<boolean> {
  moved.delete(name);
  // Of a choice that the device holds as well, the latest time counts.
  if (!choices.has(name) && !stays && value === confirmedValue(name)) {
    liftChoice(name);
    return true;
  }
  layChoice(name, value);
  const choice = choose(name, value, { stays, tells, isTogether: false });
  choice.timer = setTimeout(() => void send(name, choice), REST);
  return (await choice.decision.promise) === "saved";
}

/** Notes a choice that the page follows already. It still has to be sent. */
function choose(
  name: AnySetting,
  value: SettingChoice,
  options: Required<SaveSettingOptions> & Pick<Choice, "isTogether">,
): Choice {
  stampChoice(name);
  const made = { value, ...options, isWaiting: true, isDue: false };
  const choice: Choice = Object.assign(choices.get(name) ?? { decision: awaitDecision() }, made);
  choices.set(name, choice);
  clearTimeout(choice.timer);
  void announceAccountChange("settings", { name, value, isSaved: false, isTogether: options.isTogether }, true);
  return choice;
}

/**
 * Has the page follow choices that belong together, and sends all of them at once. Answers for each what the server decides in the
 * end, however long it can't be reached. Nobody is told: whoever asks for this does that.
 */
export function saveTogether(values: ReadonlyMap<AnySetting, SettingChoice>): Map<AnySetting, Promise<SendResult>> {
  for (const name of values.keys()) moved.delete(name);
  layChoices(values);
  const made = [...values].map(
    ([name, value]) => [name, choose(name, value, { stays: false, tells: false, isTogether: true })] as const,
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
 * Sends what waits now, and answers whether all of it was taken. Nobody waits longer than people do: false also means that the
 * server hasn't answered yet.
 */
export async function sendSettings(): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise<false>((resolve) => {
    timer = setTimeout(() => {
      tellOfWait();
      resolve(false);
    }, LONGEST_WAIT);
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

/** Sends a choice, and those that become due before its answer is there. */
async function sendAll(name: AnySetting, choice: Choice): Promise<void> {
  let result: SendResult = "dropped";
  while (choice.isDue) {
    const { value } = choice;
    choice.isWaiting = choice.isDue = false;
    expectNews(name);
    result = await sendSetting!(name, value);
    // Its account was left.
    if (choices.get(name) !== choice) return;
    if (result === "saved") confirmChoice(name, value);
  }
  // Another one rests.
  if (choice.isWaiting) return;
  if (result === "unreached") {
    choice.isWaiting = true;
    choice.decision.resolve(result);
    choice.decision = awaitDecision();
    if (choice.tells) tellOfWait();
    // Once is enough, however often it goes out in vain.
    choice.tells = false;
    saveAgainLater();
    return;
  }
  choices.delete(name);
  if (result !== "saved" && choice.stays) confirmChoice(name, choice.value);
  if (!moved.has(name)) liftChoice(name);
  if (result === "saved") void tellOfSaved(name, true, choice.isTogether);
  else if (result === "refused" && choice.tells) {
    const text = choice.stays
      ? "[[Dovenix's server could not save your choice. It holds on this device. =sv1own]]"
      : "[[Dovenix could not save this setting. Your previous choice is still active. =fri008]]";
    showHardMessage(lang(text));
  }
  choice.decision.resolve(result);
}

function tellOfWait(): void {
  showHardMessage(
    lang("[[Dovenix can't reach its server. Your choice holds here, and is saved as soon as possible. =sv1net]]"),
  );
}

/** What the page waits for when it ends. Requests that are under way are counted by themselves. */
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
