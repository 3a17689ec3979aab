/** The first page of the play order's menu: which tracks the queue includes, and in which order */
import { q } from "../../../core/q/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import type { MediaControlsActions, PlaybackModeChoice, ProviderChoice, SearchPlayback } from "../../types/index.ts";
import { createFolderPicker } from "./folder-picker.ts";
import { isKeyClick, makeMenuLine } from "./menu-line.ts";
import type { MenuView } from "./menu-view.ts";
import {
  allows,
  allowsAll,
  isPinnable,
  isSingle,
  modeLabel,
  type PlayOrder,
  repeats,
  shuffles,
  startFolderLabel,
} from "./play-order.ts";

export interface OrderViewOptions {
  actions: Partial<Pick<MediaControlsActions, "loop" | "pinFolder" | "playbackFolders" | "searchOption">>;
  choices: readonly ProviderChoice[];
  /** The empty player has no queue yet, so it only offers the choice of providers. */
  isEmpty: boolean;
  /**
   * Called again for each click and refresh, so it must return the current order, not the one at
   * the time of building.
   */
  order(): PlayOrder;
  /** Sets the order. For a whole group, it restores the last choice within that group. */
  setMode(mode: PlaybackModeChoice): unknown;
  openProviders(keyboard: boolean): void;
  /** Adjusts the width of the menu to this page. */
  resize(isPicking: boolean): void;
  onResize(): void;
}

/** The value at the end of the line "Players" */
function providersValue(filter: readonly string[], choices: readonly ProviderChoice[]): string {
  // With the choices a, b and c, an empty filter gives "All", and the filter c, a gives the labels
  // of a and c in the order of the choices. A filter that matches no choice leaves an empty
  // string, which becomes "None".
  if (allowsAll(filter, choices)) return lang("[[All =mcprov5]]");
  const names = choices.filter(({ value }) => allows(filter, value)).map(({ label }) => label);
  return names.join(", ") || lang("[[None =mcprov4]]");
}

/**
 * Builds the lines once and appends them to `body` with the folder picker. Clicks only request a
 * change; names, pressed and disabled states are set in `refresh`. It has to run before the page
 * is shown, because some lines start with an empty text.
 */
export function buildOrderView(body: HTMLElement, options: OrderViewOptions): MenuView {
  const { actions, choices, isEmpty, onResize, openProviders, order, resize, setMode } = options;

  // Passes only the option's name, which flips its current value. Callers that want a certain
  // value must check the current one first. A failure is logged here, so click handlers needn't
  // catch it.
  async function askSearch(option: keyof SearchPlayback): Promise<void> {
    try {
      await actions.searchOption?.(option);
    } catch (error) {
      console.error("[media controls] The order of search results could not be changed.", error);
    }
  }

  // Keeps the repetition when changing to one track: a folder with `loop` on becomes
  // "repeatTrack", without it "off". For search results, a single track means that `continuous` is
  // off, so it is flipped only if it is on.
  const single = makeMenuLine("single", lang("[[This track =mcdash4]]"), () => {
    const now = order();
    if (isSingle(now)) return;
    if (now.searchPlayback) return askSearch("continuous");
    return setMode(repeats(now) ? "repeatTrack" : "off");
  });
  const onwards = makeMenuLine("folder", modeLabel("folder"), () => {
    const { searchPlayback } = order();
    if (!searchPlayback) return setMode("thisFolder");
    return searchPlayback.continuous ? undefined : askSearch("continuous");
  });
  const folders = makeMenuLine("tree", modeLabel("recursive"), () => setMode("folders"));
  const repeat = makeMenuLine("repeat", "", () => (order().searchPlayback ? askSearch("loop") : actions.loop?.()));
  // A second click returns to the plain mode of the same scope: "shuffle" to "recursive", or
  // "folderShuffle" to "folder".
  const shuffle = makeMenuLine("shuffle", modeLabel("shuffle"), () => {
    const now = order();
    if (now.searchPlayback) return askSearch("shuffle");
    if (isPinnable(now)) return setMode(now.playbackMode === "shuffle" ? "recursive" : "shuffle");
    return setMode(now.playbackMode === "folderShuffle" ? "folder" : "folderShuffle");
  });
  const shuffleFolders = makeMenuLine("randomFolders", modeLabel("randomFolders"), () =>
    setMode(order().playbackMode === "randomFolders" ? "recursive" : "randomFolders"),
  );
  const start = makeMenuLine("target", "", () => pick());
  const players = makeMenuLine("players", "", (event) => openProviders(isKeyClick(event)));
  start.element.classList.add("opens");
  start.element.ariaExpanded = "false";
  players.element.classList.add("opens");
  players.element.ariaHasPopup = "menu";

  // The first group says what plays, the second how. The order in these arrays is both the order
  // on the page and that of the arrow keys.
  const scopes = [single, onwards, folders].map(({ element }) => element);
  const ways = [repeat, shuffle, shuffleFolders, start, players].map(({ element }) => element);
  const groups = [scopes, ways].map((lines) => {
    const group = makeElement("div", "media-order-group");
    group.role = "group";
    group.append(...lines);
    return group;
  });
  // `leavePicker` reads `isPicking`, which is declared further down, so the picker may call it
  // only after this function has passed that declaration.
  const picker = createFolderPicker({ actions, leave: leavePicker, onResize, pin: () => order().folderPin });
  body.append(...groups, picker.element);

  let isPicking = false;
  // The pin at the last refresh, kept to notice when it changes while the picker is open.
  let shownPin = order().folderPin;

  function showPicker(on: boolean): void {
    isPicking = on;
    for (const group of groups) group.hidden = on;
    start.element.ariaExpanded = String(on);
    resize(on);
  }

  function pick(): void {
    showPicker(true);
    picker.open();
    onResize();
  }

  // Does nothing unless the picker is open, so the picker, Escape and `refresh` can all call it.
  // The groups are shown again before the focus moves, since a hidden line can't take it.
  function leavePicker(keyboard: boolean): void {
    if (!isPicking) return;
    picker.close();
    showPicker(false);
    q(start.element.disabled ? single.element : start.element).smartFocus(keyboard ? { keyboard } : {});
  }

  const isUsable = ({ disabled, hidden }: HTMLButtonElement) => !disabled && !hidden;
  // The pressed line of the first group, if it can be used. Otherwise it is the single track, or
  // the players in an empty player, where all other lines are disabled.
  const chosenScope = () =>
    scopes.find((line) => line.ariaPressed === "true" && isUsable(line)) ?? (isEmpty ? players : single).element;

  return {
    items: [...scopes, ...ways, ...picker.items],
    firstFocus: (_keyboard, isReturn) => (isEmpty || isReturn ? players.element : chosenScope()),
    refresh() {
      const now = order();
      const { folderPin, playbackMode, providers, searchPlayback } = now;
      const isAlone = isSingle(now);
      const mayPin = isPinnable(now);
      const isFolder = playbackMode === "folder" || playbackMode === "folderShuffle";

      onwards.draw(searchPlayback ? "search" : "folder");
      onwards.name(searchPlayback ? lang("[[Search results =mcdash3]]") : modeLabel("folder"));
      repeat.name(isAlone ? modeLabel("repeatTrack") : lang("[[Repeat =mcorder7]]"));
      const startFolder = folderPin?.path ?? lang("[[All =mcprov5]]");
      start.name(lang("[[Start folder =mcorder10]]"), startFolder);
      start.element.ariaLabel = startFolderLabel(startFolder);
      players.name(lang("[[Players =mcprov1]]"), providersValue(providers, choices));

      const pressed = new Map([
        [single, isAlone],
        [onwards, searchPlayback ? searchPlayback.continuous : isFolder],
        [folders, mayPin],
        [repeat, repeats(now)],
        [shuffle, !isEmpty && !isAlone && shuffles(now)],
        [shuffleFolders, !isEmpty && mayPin && playbackMode === "randomFolders"],
        [start, mayPin && folderPin !== null],
        [players, !allowsAll(providers, choices)],
      ]);
      for (const [{ element }, on] of pressed) element.ariaPressed = String(on);
      for (const line of [single, onwards, repeat]) line.element.disabled = isEmpty;
      folders.element.disabled = isEmpty || searchPlayback !== null;
      shuffle.element.disabled = isEmpty || isAlone;
      shuffleFolders.element.disabled = start.element.disabled = isEmpty || !mayPin;
      // One track leaves nothing to filter, but an empty player must keep this line as its only
      // usable one.
      players.element.disabled = !isEmpty && isAlone;

      // Runs after the lines were disabled: `leavePicker` then sees that the start line is
      // unusable and focuses the single track instead.
      if (isPicking && !mayPin) leavePicker(true);
      // Compares ids because the pin may be a new object for the same folder. The picker gets the
      // previous pin, so `shownPin` must be updated afterwards.
      if (isPicking && folderPin?.id !== shownPin?.id) picker.followPin(shownPin);
      shownPin = folderPin;
      const { activeElement } = document;
      const focused = [...scopes, ...ways].find((line) => line === activeElement);
      // A refresh can disable the focused line, for example shuffle once only one track plays. The
      // focus then moves to a usable line, so that the keyboard keeps working.
      if (!isPicking && focused && !isUsable(focused)) {
        q((isEmpty ? players : single).element).smartFocus({ keyboard: true });
      }
    },
    // Switches between the two groups. From the first, it prefers the pressed kind of shuffle.
    // With a single track both are disabled, so it goes to repeat, and in an empty player to the
    // players.
    jump(focused) {
      if (isPicking) return undefined;
      if (!scopes.includes(focused as HTMLButtonElement)) return chosenScope();
      const chosen = [shuffleFolders, shuffle].find(({ element }) => element.ariaPressed === "true") ?? shuffle;
      const line = [chosen, repeat, players].find(({ element }) => isUsable(element));
      return line?.element;
    },
    escape() {
      if (!isPicking) return false;
      leavePicker(true);
      return true;
    },
    leavesTab: () => isPicking,
    close: () => picker.close(),
  };
}
