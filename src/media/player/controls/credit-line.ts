/**
 * The line in the bar with the title, its author and the provider. In the compact window of the desktop application, it
 * also returns to the bookmarks and moves the window.
 */
import { webAddress } from "../../../../shared/bookmarks/index.ts";
import logo from "../../../assets/logo.svg";
import { q } from "../../../core/q/index.ts";
import { makeElement } from "../../../core/ui/index.ts";
import type { MediaAttribution, MediaControlsState } from "../../types/index.ts";
import { providerControlKind } from "../queue/index.ts";

export type DragPhase = "start" | "move" | "end";

export interface CreditLineOptions {
  /** The window's buttons, which are in this line while the bar is pinned to the page */
  actions: HTMLElement | null;
  /** The label of the link to the bookmarks */
  label: string;
  openManager: (() => unknown) | undefined;
  /** Shows the folder of a media file, which has no page of its own. */
  openLocation: (() => unknown) | undefined;
  /** Moves the player; by default, the desktop application's window. */
  drag: ((phase: DragPhase, event: PointerEvent) => unknown) | undefined;
  resetDrag: (() => unknown) | undefined;
  error(error: unknown): void;
}

export interface CreditLine {
  update(state: CreditState): void;
  destroy(): void;
}

type CreditState = Pick<
  MediaControlsState,
  "attribution" | "compact" | "mediaTitle" | "mediaUrl" | "pinned" | "provider" | "providerName"
> & { empty: boolean };

/** Files and streams. Their links lead to the track's folder. */
const LOCAL_MEDIA_KINDS: readonly string[] = ["directVideo", "hlsVideo", "dashVideo"];
/** The players that report the author */
const CREDITED: readonly string[] = ["soundcloud", "youtube"];

/** If the pointer moves less than this, it is a click, in pixels. */
const CLICK_WAY = 4;

const isPress = ({ key }: KeyboardEvent) => key === "Enter" || key === " ";

/** Sets the address of a link if it is a web page, and removes it otherwise. */
function setWebLink(link: HTMLAnchorElement, address: string | null | undefined): void {
  const url = webAddress(address);
  if (url && !url.username && !url.password) link.href = url.href;
  else link.removeAttribute("href");
}

function makeLink(parent: HTMLElement, className: string): HTMLAnchorElement {
  const link = makeElement("a", `media-credit-link ${className}`);
  link.target = "_blank";
  link.rel = "noopener noreferrer";
  parent.append(link);
  q(link).captureFocus();
  return link;
}

/** Adds the line to a bar. */
export function createCreditLine(bar: HTMLElement, options: CreditLineOptions): CreditLine {
  const { actions, label, openLocation, openManager, resetDrag } = options;
  const drag = options.drag ?? ((phase: DragPhase) => globalThis.dovenixDesktop?.dragMediaWindow?.(phase));
  const row = makeElement("div", "media-player-credit");
  row.hidden = true;

  const brand = makeElement("div", "media-brand");
  brand.hidden = true;
  const picture = makeElement("img");
  picture.src = logo;
  picture.alt = "";
  picture.draggable = false;
  const name = makeElement("span", "", "Dovenix");
  name.translate = false;
  brand.append(picture, name);

  const credit = makeElement("span", "media-credit");
  const providerLink = makeLink(credit, "media-credit-provider");
  const providerText = makeElement("span");
  providerLink.append(providerText);
  const people = makeElement("span", "media-credit-people");
  const creatorLink = makeLink(people, "media-credit-creator");
  const separator = makeElement("span", "media-credit-separator", "-");
  separator.ariaHidden = "true";
  people.append(separator);
  const titleLink = makeLink(people, "media-credit-title");
  for (const link of [providerLink, creatorLink, titleLink]) link.translate = false;
  credit.append(people);
  if (actions) row.append(actions);
  row.append(brand, credit);
  bar.append(row);

  /** Dragging the line moves the player. */
  let shown = false;
  let local = false;
  let lastKey = "";
  let pointer: number | undefined;
  let pressedAt: { x: number; y: number } | undefined;

  const run = async (action: (() => unknown) | undefined) => {
    try {
      await action?.();
    } catch (error) {
      options.error(error);
    }
  };

  if (openManager) {
    brand.classList.add("is-link");
    brand.tabIndex = 0;
    brand.role = "button";
    brand.ariaLabel = label;
    brand.dataset["title"] = label;
    brand.classList.add("basic-tooltip");
    q(brand).captureFocus();
    brand.addEventListener("keydown", (event) => {
      if (!shown || !isPress(event)) return;
      event.preventDefault();
      void run(openManager);
    });
  }
  for (const link of [providerLink, titleLink]) {
    const follow = (event: Event) => {
      if (!local) return;
      event.preventDefault();
      void run(openLocation);
    };
    link.addEventListener("click", follow);
    link.addEventListener("keydown", (event) => {
      if (isPress(event)) follow(event);
    });
  }

  function endDrag(event?: PointerEvent): void {
    if (pointer === undefined || (event && event.pointerId !== pointer)) return;
    pointer = pressedAt = undefined;
    drag("end", event ?? new PointerEvent("pointercancel"));
  }

  row.addEventListener("pointerdown", (event) => {
    const target = event.target as Element;
    if (!shown || event.button !== 0 || pointer !== undefined || target.closest("a")) return;
    row.setPointerCapture(event.pointerId);
    event.preventDefault();
    pointer = event.pointerId;
    if (openManager && brand.contains(target)) pressedAt = { x: event.screenX, y: event.screenY };
    drag("start", event);
  });
  row.addEventListener("pointermove", (event) => {
    if (event.pointerId === pointer) drag("move", event);
  });
  row.addEventListener("pointerup", (event) => {
    const { pointerId, screenX, screenY } = event;
    const isClick =
      pressedAt !== undefined &&
      pointerId === pointer &&
      Math.hypot(screenX - pressedAt.x, screenY - pressedAt.y) < CLICK_WAY;
    endDrag(event);
    if (isClick) void run(openManager);
  });
  row.addEventListener("pointercancel", endDrag);
  row.addEventListener("lostpointercapture", endDrag);
  row.addEventListener("dblclick", ({ target }) => {
    if (shown && !(target as Element).closest("a") && !brand.contains(target as Node)) void run(resetDrag);
  });

  function drawCredit(state: CreditState, attribution: MediaAttribution | null): void {
    const { mediaTitle, mediaUrl, provider, providerName } = state;
    const title = attribution?.title || mediaTitle || mediaUrl || "";
    const creator = attribution?.creator ?? "";
    const address = attribution?.url || mediaUrl;
    const creatorAddress = attribution?.creatorUrl ?? null;
    local = openLocation !== undefined && LOCAL_MEDIA_KINDS.includes(provider);
    const key = JSON.stringify([provider, providerName, title, creator, address, creatorAddress, local]);
    if (key === lastKey) return;
    lastKey = key;

    providerText.textContent = providerName;
    titleLink.textContent = title;
    for (const link of [providerLink, titleLink]) {
      if (local) {
        link.removeAttribute("href");
        link.tabIndex = 0;
        link.role = "button";
      } else {
        setWebLink(link, address);
        link.removeAttribute("tabindex");
        link.role = null;
      }
    }
    setWebLink(creatorLink, creatorAddress ?? (provider === "youtube" ? null : address));
    creatorLink.textContent = creator;
    creatorLink.hidden = separator.hidden = !creator;
  }

  return {
    update(state) {
      const { compact, empty, pinned, provider } = state;
      const attribution = CREDITED.includes(provider) ? state.attribution : null;
      shown = compact && (empty || providerControlKind(provider) !== null);
      if (!shown) endDrag();
      const isDocked = pinned && !compact;
      row.hidden = !(shown || (isDocked && (actions || attribution)));
      credit.hidden = empty || !(shown || (isDocked && attribution));
      brand.hidden = !shown;
      bar.classList.toggle("has-media-credit", !row.hidden);
      drawCredit(state, attribution);
    },
    destroy: () => endDrag(),
  };
}
