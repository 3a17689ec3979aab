/** File choosers of the system take the focus, so the overlay must stay open in the meantime. */
import type { Session, WebContents } from "electron";
import { keepOverlayOpen } from "./overlay-blur-close.ts";

/** Ends the state for a page's chooser. */
const open = new WeakMap<WebContents, () => void>();

/** Call this when a page opens or closes a file chooser. Navigating to another page also closes it. */
export function setFileChooserOpen(page: WebContents, isOpen: boolean): void {
  open.get(page)?.();
  if (!isOpen) return;
  const release = keepOverlayOpen();
  const endAfterNavigation = ({ isMainFrame, isSameDocument }: { isMainFrame: boolean; isSameDocument: boolean }) => {
    if (isMainFrame && !isSameDocument) end();
  };
  const end = () => {
    release();
    open.delete(page);
    page.off("did-start-navigation", endAfterNavigation);
    page.off("render-process-gone", end);
    page.off("destroyed", end);
  };
  page.on("did-start-navigation", endAfterNavigation);
  page.on("render-process-gone", end);
  page.on("destroyed", end);
  open.set(page, end);
}

/** Keeps the overlay open while the system asks where to save a download. */
export function registerSaveDialogs(profile: Session): void {
  profile.on("will-download", (_event, item) => {
    if (item.getSavePath()) return;
    const release = keepOverlayOpen();
    item.on("updated", () => {
      if (item.getSavePath()) release();
    });
    item.once("done", release);
  });
}
