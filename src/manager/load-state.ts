/** What is shown instead of the lists: the loading animation, or the reason why nothing can be opened */
import "./load-state.css";
import { parseFolderLinkHash } from "../../shared/bookmarks/index.ts";
import { lacksNetwork } from "../core/addresses/index.ts";
import { markPageReady, reloadPage } from "../core/routing/index.ts";
import { clearPanels } from "../lists/index.ts";
import { switchAccount } from "./account-box.ts";

function page(): HTMLElement {
  return document.querySelector<HTMLElement>("#bookmarkManagerScrollViewport")!;
}

function sheets(): HTMLElement[] {
  return [...page().querySelectorAll<HTMLElement>(".loadFailure")];
}

/** Sets up the buttons that are shown after an error. `retry` loads the account again. */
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
      // Requests that were waiting for the network are sent automatically, but this one had failed.
      retryUnreached();
    },
    { signal: visit },
  );
  // A user who returns, perhaps hours later, should find the lists and not an old error.
  window.addEventListener("focus", retryUnreached, { signal: visit });
}

/** Without a network, the account is only requested when it is back. */
function showConnection(): void {
  page().querySelector<HTMLElement>(".offlineHint")!.hidden = !lacksNetwork();
}

/** Whether the page's address leads to a document in full screen, so that the lists shouldn't be visible before */
export function isOpeningDocument(): boolean {
  return parseFolderLinkHash(location.hash) !== null;
}

/** Shows that the account is loading. */
export function showLoading(): void {
  page().ariaBusy = "true";
  page().classList.toggle("opening-document", isOpeningDocument());
  page().querySelector("#pageLoader")!.classList.remove("hidden");
  for (const sheet of sheets()) sheet.hidden = true;
  showConnection();
}

/** Ends the loading animation, because the lists or something else are visible. */
export function endLoading(): void {
  page().ariaBusy = null;
  markPageReady();
}

/** Waits until the first list or something else is visible. Never resolves if the visit ends before. */
export async function firstView(visit: AbortSignal): Promise<void> {
  const loader = page().querySelector("#pageLoader")!;
  const isHidden = () => loader.classList.contains("hidden");
  if (isHidden()) return;
  await new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!isHidden()) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(loader, { attributeFilter: ["class"] });
    visit.addEventListener("abort", () => observer.disconnect());
  });
}

/** Shows why nothing can be opened. The markup contains a section for each reason. */
export function showLoadFailure(reason: "unreachable" | "failed"): void {
  endLoading();
  clearPanels();
  const sheet = sheets().find(({ dataset }) => dataset["reason"] === reason)!;
  sheet.hidden = false;
  sheet.querySelector<HTMLElement>(".primary")!.focus();
}
