/** What stands in the place of the lists as long as there are none: the loader, or the reason why nothing opens. */

import "./load-state.css";
import { parseFolderLinkHash } from "../../shared/bookmarks/index.ts";
import { markPageReady, reloadPage } from "../core/routing/index.ts";
import { clearPanels } from "../lists/index.ts";
import { switchAccount } from "./account-box.ts";

function page(): HTMLElement {
  return document.querySelector<HTMLElement>("#bookmarkManagerScrollViewport")!;
}

function sheets(): HTMLElement[] {
  return [...page().querySelectorAll<HTMLElement>(".loadFailure")];
}

/** Binds what the page offers when nothing opens. `retry` loads the account once more. */
export function bindLoadState(retry: () => void, visit: AbortSignal): void {
  const bind = (selector: string, action: () => void) => {
    for (const control of page().querySelectorAll(selector)) control.addEventListener("click", action);
  };
  bind(".retryLoad", retry);
  bind(".reloadPage", reloadPage);
  bind(".accountChange", switchAccount);
  const retryUnreached = () => {
    if (sheets().some((sheet) => sheet.dataset["reason"] === "unreachable" && !sheet.hidden)) retry();
  };
  window.addEventListener("offline", showConnection, { signal: visit });
  window.addEventListener(
    "online",
    () => {
      showConnection();
      // Requests that were made without a network are sent by now; this one had failed.
      retryUnreached();
    },
    { signal: visit },
  );
  // Whoever comes back, maybe hours later, finds the lists and not what was wrong then.
  window.addEventListener("focus", retryUnreached, { signal: visit });
}

/** Without a network the account isn't asked for before it is back. */
function showConnection(): void {
  page().querySelector<HTMLElement>(".offlineHint")!.hidden = navigator.onLine;
}

/** Whether the page's address names a document that fills the window: nobody is to see the lists on the way to it. */
export function isOpeningDocument(): boolean {
  return parseFolderLinkHash(location.hash) !== null;
}

/** Shows that the account is on its way. */
export function showLoading(): void {
  page().ariaBusy = "true";
  page().classList.toggle("opening-document", isOpeningDocument());
  page().querySelector("#pageLoader")!.classList.remove("hidden");
  for (const sheet of sheets()) sheet.hidden = true;
  showConnection();
}

/** Nothing more is on its way: the lists are there, or something else that people can act on. */
export function endLoading(): void {
  page().ariaBusy = null;
  markPageReady();
}

/** Waits until the first list is there, or something else that people can act on. A visit that ends before never gets there. */
export async function firstView(visit: AbortSignal): Promise<void> {
  const loader = page().querySelector("#pageLoader")!;
  const isThere = () => loader.classList.contains("hidden");
  if (isThere()) return;
  await new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!isThere()) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(loader, { attributeFilter: ["class"] });
    visit.addEventListener("abort", () => observer.disconnect());
  });
}

/** Says why nothing opens. The markup has a sheet for each reason. */
export function showLoadFailure(reason: "unreachable" | "failed"): void {
  endLoading();
  clearPanels();
  const sheet = sheets().find(({ dataset }) => dataset["reason"] === reason)!;
  sheet.hidden = false;
  sheet.querySelector<HTMLElement>(".primary")!.focus();
}
