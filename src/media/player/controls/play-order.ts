/**
 * The rules of the play order for its menu and its button: which choices there are, and their names. Doesn't use the
 * DOM.
 */
import { NO_PROVIDER, type PlaybackMode } from "../../../../shared/protocol/index.ts";
import { lang } from "../../../core/texts/index.ts";
import type { MediaControlsState, ProviderChoice } from "../../types/index.ts";
import { isFolderOrderMode } from "../state/index.ts";
import type { OrderIcon } from "./control-icons.ts";

export type PlayOrder = Pick<
  MediaControlsState,
  "folderPin" | "loop" | "playbackMode" | "providers" | "searchPlayback"
>;

/** Whether only one item plays */
export function isSingle({ playbackMode, searchPlayback }: PlayOrder): boolean {
  return searchPlayback ? !searchPlayback.continuous : playbackMode === "off" || playbackMode === "repeatTrack";
}

export function repeats({ loop, playbackMode, searchPlayback }: PlayOrder): boolean {
  if (searchPlayback) return searchPlayback.loop;
  return playbackMode === "repeatTrack" || (playbackMode !== "off" && loop);
}

/** Whether the order goes through a tree of folders and can therefore start in any of them */
export function isPinnable({ playbackMode, searchPlayback }: PlayOrder): boolean {
  return !searchPlayback && isFolderOrderMode(playbackMode);
}

export function shuffles({ playbackMode, searchPlayback }: PlayOrder): boolean {
  return searchPlayback ? searchPlayback.shuffle : playbackMode === "shuffle" || playbackMode === "folderShuffle";
}

export function modeLabel(mode: PlaybackMode): string {
  const labels: Record<PlaybackMode, () => string> = {
    off: () => lang("[[This track once =mcorder1]]"),
    repeatTrack: () => lang("[[Repeat this track =mcorder3]]"),
    folder: () => lang("[[This folder =mcorder4]]"),
    recursive: () => lang("[[All folders =mcorder5]]"),
    randomFolders: () => lang("[[Shuffle folders =mcorder6]]"),
    shuffle: () => lang("[[Shuffle =mc0039]]"),
    folderShuffle: () => `${modeLabel("folder")} · ${modeLabel("shuffle")}`,
  };
  return labels[mode]();
}

/** The label of the play order's button */
export function orderSummary(order: PlayOrder): string {
  const { folderPin, playbackMode, searchPlayback } = order;
  const isAlone = isSingle(order);
  const repeatLabel = repeats(order) && !isAlone ? [lang("[[Repeat =mcorder7]]")] : [];
  if (searchPlayback) {
    const parts = isAlone
      ? [modeLabel(repeats(order) ? "repeatTrack" : "off")]
      : [
          lang("[[Continue playing =mc0005]]"),
          ...(searchPlayback.shuffle ? [modeLabel("shuffle")] : []),
          ...repeatLabel,
        ];
    return `${lang("[[Search results =mcdash3]]")}: ${parts.join(" · ")}`;
  }
  const pin = folderPin && isPinnable(order) ? [startFolderLabel(folderPin.path)] : [];
  return `${lang("[[Play order =mcorder2]]")}: ${[modeLabel(playbackMode), ...repeatLabel, ...pin].join(" · ")}`;
}

export function startFolderLabel(path: string): string {
  return lang("[[Start folder: $1 =mcorder8]]").replace("$1", () => path);
}

export function orderIcon(order: PlayOrder): OrderIcon {
  if (isSingle(order)) return "single";
  if (order.searchPlayback) return "search";
  return isPinnable(order) ? "tree" : "folder";
}

// ---------- The filter of providers ----------

/** Whether a filter includes a provider. An empty filter includes all. */
export function allows(filter: readonly string[], provider: string): boolean {
  return !filter.length || filter.includes(provider);
}

export function allowsAll(filter: readonly string[], choices: readonly ProviderChoice[]): boolean {
  return choices.every(({ value }) => allows(filter, value));
}

/** The filter after clicking one provider */
export function toggleProvider(
  filter: readonly string[],
  choices: readonly ProviderChoice[],
  provider: string,
): readonly string[] {
  const allowed = choices.map(({ value }) => value).filter((value) => allows(filter, value) !== (value === provider));
  if (allowed.length === choices.length) return [];
  return allowed.length ? allowed : [NO_PROVIDER];
}

/** The filter after clicking "All players" */
export function toggleAllProviders(filter: readonly string[], choices: readonly ProviderChoice[]): readonly string[] {
  return allowsAll(filter, choices) ? [NO_PROVIDER] : [];
}
