/** The media row in a link's details. */
import type { MediaRowOptions } from "../types/index.ts";
import { type WidgetConsentChange, widgetConsentEvent } from "./consent.ts";
import { mountMediaWidget } from "./mount-media-widget.ts";

interface OpenDetails {
  anchor: HTMLElement;
  address: string;
  options: MediaRowOptions;
}

const openDetails = new Set<OpenDetails>();

/** Fills the element that the details provide for a player. */
export function mountDetailsRow(
  anchor: HTMLElement,
  address: string,
  options: MediaRowOptions,
): Promise<HTMLElement | null> {
  // The folder is visible in the lists, so the queue starts at the first panel.
  const root = document.querySelector("#menuStack > .menuList")?.getAttribute("parent_id") ?? null;
  const details = { anchor, address, options: { root, ...options } };
  for (const each of openDetails) if (!isOpen(each)) openDetails.delete(each);
  openDetails.add(details);
  return mountMediaWidget(anchor, address, details.options);
}

function isOpen({ options }: OpenDetails): boolean {
  return options.isCurrent?.() !== false;
}

/** Turning players off removes their rows. When they are turned on again, the rows return to open details. */
export function followOpenDetails(visit: AbortSignal): void {
  const onConsent = (event: Event) => {
    if ((event as CustomEvent<WidgetConsentChange>).detail.reset) return;
    for (const { address, anchor, options } of [...openDetails].filter(isOpen)) {
      if (anchor.childElementCount) continue;
      mountMediaWidget(anchor, address, { ...options, autoplay: false }).catch((error: unknown) =>
        console.error("Could not load media controls.", error),
      );
    }
  };
  window.addEventListener(widgetConsentEvent, onConsent, { signal: visit });
  visit.addEventListener("abort", () => openDetails.clear(), { once: true });
}
