/** Choosers of files that the system shows for a page. They take the focus, and the overlay has to stay meanwhile. */
import type { Session, WebContents } from "electron";
import { holdOverlay } from "./overlay-blur-close.ts";

/** What ends a page's chooser. */
const open = new WeakMap<WebContents, () => void>();

/** A page says that the system's chooser is open for it, or closed again. One that goes away has none. */
export function setFileChooserOpen(page: WebContents, isOpen: boolean): void {
  open.get(page)?.();
  if (!isOpen) return;
  const release = holdOverlay();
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

/** Keeps the overlay while the system asks where to save a download. */
export function registerSaveDialogs(profile: Session): void {
  profile.on("will-download", (_event, item) => {
    if (item.getSavePath()) return;
    const release = holdOverlay();
    item.on("updated", () => {
      if (item.getSavePath()) release();
    });
    item.once("done", release);
  });
}
