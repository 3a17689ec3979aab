/** Has chosen items go to the place that was found for them: asks where that is wanted, then moves or copies them. */
import { isPublicItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { ask, type Choice } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement } from "../../core/ui/index.ts";
import { canMoveInto, moveDroppedRows, titleOf } from "../../lists/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";
import type { Destination } from "../../server/sync/index.ts";
import { copySelection } from "./copy-selection.ts";

/** So many have a task of their own in which they move. */
const MANY = 100;

export interface PlaceOptions {
  destination: Destination;
  copies: boolean;
  /** Runs once, when the first of them lie in their new place. */
  onPlaced?: (() => unknown) | undefined;
}

/** Resolves when everything is done, or when somebody has changed their mind. People are told of failures. */
export async function placeSelection(
  records: readonly StackRecord[],
  { copies, destination, onPlaced }: PlaceOptions,
): Promise<void> {
  if (copies) {
    await copySelection(records, destination, onPlaced);
    return;
  }
  const visit = createReadGuard();
  // What was held lands while the lists make up their minds.
  if (records.length > MANY) await new Promise((resolve) => setTimeout(resolve));
  const isAsked = Number(account.settings.config?.["moveConfirmation"]) === 1;
  if (isAsked && !(await askForMove(records.length))) return;
  const lost = records.filter((record) => !isPublicItem(record) && !canMoveInto(record, destination.parent_id));
  const movable = records.filter((record) => !lost.includes(record));
  if (lost.length && !(await askForRest(lost, movable.length > 0))) return;
  if (visit.isCurrent()) await moveSelection(movable, destination, onPlaced);
}

/** Moves items. Other people's stay in their place: their copies go. */
export async function moveSelection(
  records: readonly StackRecord[],
  destination: Destination,
  onPlaced?: () => unknown,
): Promise<void> {
  const own = records.filter((record) => !isPublicItem(record));
  const others = records.filter(isPublicItem);
  const copying = others.length ? copySelection(others, destination, own.length ? undefined : onPlaced) : undefined;
  try {
    await moveDroppedRows(own, destination, () => void onPlaced?.());
  } catch (error) {
    // They are back where they were, and people know why.
    if (codeOf(error) !== REQUEST_CANCELED) console.warn("Selected items could not be moved.", error);
  }
  await copying;
}

/** Asks people who want to be asked before anything moves. */
export async function askForMove(count: number): Promise<boolean> {
  const message = lang(
    count === 1
      ? "[[The selected item goes to the place that you have chosen. =qsask1]]"
      : "[[{count} selected items go to the place that you have chosen. =qsask2]]",
  );
  const choices: Choice<boolean>[] = [
    { label: lang("[[Cancel =b4995d]]"), value: false },
    { label: lang("[[Move Selection =d6a09a]]"), value: true, primary: true },
  ];
  return (await ask(lang("[[Move selected items? =d6a099]]"), fill(message, { count }), choices)) ?? false;
}

/** Says which folders would lie in themselves, and asks whether the others are to move all the same. */
function askForRest(lost: readonly StackRecord[], areOthers: boolean): Promise<boolean> {
  const content = makeElement("div", "selectionRefusal");
  const message =
    lost.length === 1
      ? "[[This folder can't be moved into itself or into a folder that lies in it. =qsref1]]"
      : "[[These folders can't be moved into themselves or into folders that lie in them. =qsref2]]";
  const list = makeElement("details");
  list.open = lost.length < 4;
  const count = lang(lost.length === 1 ? "[[1 folder =qsref3]]" : "[[{count} folders =qsref4]]");
  list.append(makeElement("summary", "captureFocus", fill(count, { count: lost.length })));
  const names = makeElement("ul");
  names.translate = false;
  names.append(...lost.map((record) => makeElement("li", "", titleOf(record))));
  list.append(names);
  content.append(makeElement("p", "", lang(message)), list);
  return new Promise((resolve) => {
    const dialog = q("body").prompt(content, {
      title: lang("[[Not everything can be moved there =qsref5]]"),
      buttons: [
        [lang("[[Cancel =b4995d]]"), null, "close", "cancel", "dark"],
        ...(areOthers
          ? ([[lang("[[Move the others =qsref6]]"), () => resolve(true), "close", "submit", "focus"]] as const)
          : []),
      ],
    });
    const { close } = dialog;
    dialog.close = () => {
      close.call(dialog);
      // Whoever has agreed does so right after this.
      setTimeout(() => resolve(false));
    };
  });
}
