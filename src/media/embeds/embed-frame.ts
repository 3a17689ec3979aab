/** The place of a player: its size, how it looks while the player loads, and what is offered when none comes. */
import "./embeds.css";
import { webAddress } from "../../../shared/bookmarks/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import type { EmbedProvider, EmbedSkeleton } from "../types/index.ts";

const SKELETON_PARTS = ["picture", "avatar", "title", "detail", "play", "track"];

/** Gives an element the size that the player will have in it. */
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
  // Where one is missing, the styles say what holds.
  for (const [name, value] of Object.entries(sizes)) container.style.setProperty(`--embed-${name}`, value);
  return skeleton;
}

/** Draws what will come. The caller puts it into the player's place. */
export function createEmbedSkeleton({ shape }: Partial<EmbedSkeleton> = {}): HTMLElement {
  const skeleton = makeElement("div", "embed-skeleton");
  skeleton.ariaHidden = "true";
  if (!shape) return skeleton;
  skeleton.classList.add(`embed-shape-${shape}`);
  skeleton.append(...SKELETON_PARTS.map((part) => makeElement("i", `embed-skeleton-${part}`)));
  return skeleton;
}

export interface LoadActionsOptions {
  /** False for a player that is there and only says nothing: it stays in sight. */
  failed?: boolean;
  onRetry?(): void;
  /** Where the media lie */
  url?: string;
}

/** Offers another try, and the way to the media's own page. */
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
