/** `ShareToSiteMenu`: opens below the buttons of a bookmark, and shares its address and title with other services. */
import { currentPath } from "../../core/routing/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import type { SharedAddress } from "../../details/form/index.ts";
import { SlidePanel } from "../../details/panels/index.ts";
import { openAddress } from "../../lists/index.ts";
import { siteLinks } from "./service-links.ts";

const NAMES: Readonly<Record<string, string>> = {
  facebook: "Facebook",
  x: "X",
  linkedin: "LinkedIn",
  youtube: "YouTube",
  whatsapp: "WhatsApp",
  telegram: "Telegram",
  reddit: "Reddit",
  tumblr: "Tumblr",
};

class ShareToSiteMenu extends SlidePanel<[SharedAddress]> {
  protected readonly templateHtml =
    '<div class="slidePanel shareToSite"><div class="slidePanelBody"><div class="slidePanelLine"></div></div></div>';

  protected override initPanel({ title, url }: SharedAddress): void {
    this.template!.querySelector(".slidePanelLine")!.append(
      ...Object.entries(siteLinks(url || currentPath(), title || document.title)).map(([key, link]) => {
        const anchor = makeElement("a", "button captureFocus norouter", NAMES[key]);
        anchor.href = link;
        anchor.target = "_blank";
        anchor.rel = "noopener noreferrer";
        anchor.addEventListener("click", (event) => {
          event.preventDefault();
          void openAddress(link);
        });
        return anchor;
      }),
    );
  }
}

/** The only instance of the page */
export const shareToSiteMenu = new ShareToSiteMenu();
