/**
 * Adds sharing to the manager page: for folders that are being renamed, in the details of links, and for pages in a
 * frame.
 */
import { lang } from "../../core/texts/index.ts";
import { makeElement, makeGlyph, type SettingsParts } from "../../core/ui/index.ts";
import { detailsHooks } from "../../details/form/index.ts";
import { listHooks, markSharedFolders, SHARE_LINES, type ShareControl } from "../../lists/index.ts";
import { account, isPublicPage, onAccountChange } from "../../server/state/index.ts";
import { require_e2ee_turned_off } from "./encryption-check.ts";
import { openOutsideLinksInTab } from "./frame.ts";
import { sharing } from "./sharing.ts";

const makeShareControl: typeof listHooks.makeShareControl = (record, row): ShareControl | undefined => {
  if (isPublicPage()) return undefined;
  const button = makeElement("button", "shareList iconButton small captureFocus basic-tooltip");
  button.type = "button";
  button.dataset["title"] = button.ariaLabel = lang("[[Share this folder, notes included =shrbtn]]");
  button.ariaExpanded = "false";
  button.append(makeGlyph(SHARE_LINES));
  // The second click of a double click would close the box again.
  button.addEventListener("click", ({ detail }) => detail === 2 || void sharing.toggle(record, row, button));
  return {
    button,
    holds: sharing.holds,
    end() {
      if (button.ariaExpanded === "true") sharing.unload();
    },
  };
};

/** The page for sharing the whole account */
export async function sharingSettings(): Promise<SettingsParts> {
  const { collectionModePage } = await import("./collection-mode-page.ts");
  return { pages: [collectionModePage] };
}

/** Starts with a visit of the manager page. */
export function startSharing(visit: AbortSignal): void {
  Object.assign(account.proc.sharing, sharing);
  account.require_e2ee_turned_off = require_e2ee_turned_off;
  listHooks.makeShareControl = makeShareControl;
  detailsHooks.loadSharePanel = async () => (await import("./share-menu.ts")).shareToSiteMenu;
  onAccountChange("account", ({ key }) => key === "web_feeds" && markSharedFolders(), visit);
  visit.addEventListener("abort", () => sharing.unload(true));
  openOutsideLinksInTab(visit);
}
