/** The container of a player: its size, its placeholder, and the buttons shown if it doesn't load. */
import "./embeds.css";
import { webAddress } from "../../../shared/bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import type { EmbedProvider, EmbedSkeleton } from "../types/index.ts";

const SKELETON_PARTS = ["picture", "avatar", "title", "detail", "play", "track"];

/** Gives an element the size that the player will have. */
export function applyEmbedSkeleton(
  container: HTMLElement,
  provider: Pick<EmbedProvider, "skeleton">,
  id: string,
): EmbedSkeleton {
  const skeleton = provider.skeleton(id);
  const { height, maxHeight, maxWidth, minHeight, ratio } = skeleton;
  const pixels = (length: number | undefined) => (length === undefined ? null : `${length}px`);
  const sizes = {
    height: pixels(height),
    "min-height": pixels(minHeight),
    ratio: ratio ?? null,
    "max-height": pixels(maxHeight),
    "max-width": pixels(maxWidth),
  };
  container.classList.add("embed-sized");
  // Missing sizes are defined by the styles.
  for (const [name, value] of Object.entries(sizes)) container.style.setProperty(`--embed-${name}`, value);
  return skeleton;
}

/** Creates a placeholder for the player. The caller inserts it. */
export function createEmbedSkeleton({ shape }: Partial<EmbedSkeleton> = {}): HTMLElement {
  const skeleton = makeElement("div", "embed-skeleton");
  skeleton.ariaHidden = "true";
  if (!shape) return skeleton;
  skeleton.classList.add(`embed-shape-${shape}`);
  skeleton.append(...SKELETON_PARTS.map((part) => makeElement("i", `embed-skeleton-${part}`)));
  return skeleton;
}

export interface LoadActionsOptions {
  /** False for a player that is there but doesn't respond. It stays visible. */
  failed?: boolean;
  onRetry?(): void;
  /** The media's own page */
  url?: string;
}

/** Shows buttons for trying again and for opening the media's own page. */
export function showEmbedLoadActions(
  container: HTMLElement,
  { failed = true, onRetry, url }: LoadActionsOptions,
): HTMLElement {
  const actions = makeElement("div", "embed-load-actions");
  if (failed) {
    const text = makeElement("p", "", lang("[[The player didn’t load. =mdfail]]"));
    text.role = "status";
    actions.append(text);
  }
  if (onRetry) {
    const retry = makeElement("button", "button", lang("[[Try again =ynnrj5]]"));
    retry.type = "button";
    retry.addEventListener("click", () => onRetry());
    actions.append(retry);
  }
  const address = webAddress(url);
  if (address) {
    const link = makeElement("a", "button plain", lang("[[Open page =mdopnp]]"));
    link.href = address.href;
    link.target = "_blank";
    link.rel = "noopener noreferrer";
    actions.append(link);
  }
  for (const control of actions.querySelectorAll<HTMLElement>(".button")) q(control).captureFocus();
  container.append(actions);
  return actions;
}
