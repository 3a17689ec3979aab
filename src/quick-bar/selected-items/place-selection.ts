/** Moves or copies selected items to the chosen position, after asking for confirmation if the user wants that. */
import { isPublicItem, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { ask, type Choice } from "../../core/page-plugins/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement } from "../../core/ui/index.ts";
import { canMoveInto, moveDroppedRows, titleOf } from "../../lists/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { isOn, settingValue } from "../../server/state/index.ts";
import type { Destination } from "../../server/sync/index.ts";
import { copySelection } from "./copy-selection.ts";

/** More items than this are moved in a separate task. */
const MANY = 100;

export interface PlaceOptions {
  destination: Destination;
  copies: boolean;
  /** Called once when the first of them are in their new position. */
  onPlaced?: (() => unknown) | undefined;
}

/** Resolves when everything is done or the user has canceled. Failures are shown to the user. */
export async function placeSelection(
  records: readonly StackRecord[],
  { copies, destination, onPlaced }: PlaceOptions,
): Promise<void> {
  if (copies) {
    await copySelection(records, destination, onPlaced);
    return;
  }
  const visit = createReadGuard();
  // Let the animation of the dropped items start before the lists change.
  if (records.length > MANY) await new Promise((resolve) => setTimeout(resolve));
  const mustConfirm = isOn(settingValue("moveConfirmation"));
  if (mustConfirm && !(await askForMove(records.length))) return;
  const lost = records.filter((record) => !isPublicItem(record) && !canMoveInto(record, destination.parent_id));
  const movable = records.filter((record) => !lost.includes(record));
  if (lost.length && !(await askForRest(lost, movable.length > 0))) return;
  if (visit.isCurrent()) await moveSelection(movable, destination, onPlaced);
}

/** Moves items. Those of other users stay in their place and are copied instead. */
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
    // The items are back in their old positions, and the user was told why.
    if (codeOf(error) !== REQUEST_CANCELED) console.warn("Selected items could not be moved.", error);
  }
  await copying;
}

/** Asks for confirmation if the user has turned that on. */
export async function askForMove(count: number): Promise<boolean> {
  const message = lang(
    count === 1
      ? "[[The selected item will be moved to the place you chose. =qsask1]]"
      : "[[{count} selected items will be moved to the place you chose. =qsask2]]",
  );
  const choices: Choice<boolean>[] = [
    { label: lang("[[Cancel =b4995d]]"), value: false },
    { label: lang("[[Move Selection =d6a09a]]"), value: true, primary: true, focus: true },
  ];
  return (await ask(lang("[[Move selected items? =d6a099]]"), fill(message, { count }), choices)) ?? false;
}

/** Names the folders that can't be moved into themselves, and asks whether to move the others anyway. */
function askForRest(lost: readonly StackRecord[], areOthers: boolean): Promise<boolean> {
  const content = makeElement("div", "selectionRefusal");
  const message =
    lost.length === 1
      ? "[[This folder can’t be moved into itself or into one of its subfolders. =qsref1]]"
      : "[[These folders can’t be moved into themselves or into their subfolders. =qsref2]]";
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
      // Wait, because the button that agrees resolves the promise right after closing the dialog.
      setTimeout(() => resolve(false));
    };
  });
}
