/** The page for unknown paths inside a collection */
import { translateHtml } from "../../core/texts/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";

/** Links back to the collection, whose path is the first two segments of the page's address. */
export function app404(): void {
  installDesktopShell();
  const link = document.createElement("a");
  link.className = "button primary";
  link.href = location.pathname.split("/").slice(0, 3).join("/");
  link.innerHTML = translateHtml("[[Go to the Collection =z8k2vd]]");
  document.querySelector("#goToCollection")?.append(link);
}
