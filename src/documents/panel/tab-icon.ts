/** In full screen, the browser's tab shows the document's icon. */
import type { TextDocumentView } from "./text-document-view.ts";

/** Restores the tab's own icon. Only one document at a time can replace it. */
let restoreCurrent: (() => void) | undefined;

/** Follows the view's icon until the returned function is called. */
export function installTabIcon(view: TextDocumentView): () => void {
  restoreCurrent?.();
  const own = [...document.head.querySelectorAll<HTMLLinkElement>('link[rel~="icon"]')];
  const link = document.createElement("link");
  link.rel = "icon";
  const apply = (url: string | null) => {
    if (url) {
      link.href = url;
      if (link.isConnected) return;
      document.head.append(link);
      for (const each of own) each.remove();
    } else if (link.isConnected) {
      document.head.append(...own);
      link.remove();
    }
  };
  view.onIconChange = apply;
  apply(view.iconImage.getAttribute("src"));
  const restore = () => {
    if (restoreCurrent !== restore) return;
    view.onIconChange = undefined;
    apply(null);
    restoreCurrent = undefined;
  };
  restoreCurrent = restore;
  return restore;
}
