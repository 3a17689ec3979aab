/** The pages of a collection's settings, each loaded when it is first opened */
import { isYes } from "../../../shared/protocol/index.ts";
import { SETTINGS_PAGE_PLACES, type SettingsPage } from "../../core/ui/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";

type Name = "branding" | "collection" | "kiosk" | "publicOptions";
type Mount = NonNullable<SettingsPage["mount"]>;

function page(name: Name, label: string, icon: string, load: () => Promise<Mount>): SettingsPage {
  return {
    name,
    label,
    icon,
    place: SETTINGS_PAGE_PLACES[name],
    isShown: () => isPublicPage() && isYes(account.web_feed_admin),
    async mount(body, signal) {
      const mount = await load();
      if (!signal.aborted) await mount(body, signal);
    },
  };
}

export const collectionPages: readonly SettingsPage[] = [
  page(
    "collection",
    "[[Access Control =6hu3oru]]",
    "M16 21v-2a4 4 0 0 0-4-4H6a4 4 0 0 0-4 4v2M5 7a4 4 0 1 0 8 0 4 4 0 1 0-8 0M16 3.1a4 4 0 0 1 0 7.8M22 21v-2a4 4 0 0 0-3-3.9",
    async () => (await import("./access-page.ts")).mountAccessPage,
  ),
  page(
    "branding",
    "[[Branding =kio001]]",
    "M12.6 2.6A2 2 0 0 0 11.2 2H4a2 2 0 0 0-2 2v7.2a2 2 0 0 0 .6 1.4l8.7 8.7a2.4 2.4 0 0 0 3.4 0l6.6-6.6a2.4 2.4 0 0 0 0-3.4zM7.5 7.5h.01",
    async () => (await import("./branding-page.ts")).mountBrandingPage,
  ),
  page(
    "kiosk",
    "[[Kiosk =kio002]]",
    "M4 3h16a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2M8 21h8M12 17v4",
    async () => (await import("./kiosk-page.ts")).mountKioskPage,
  ),
  page(
    "publicOptions",
    "[[Options =d6a206]]",
    "M4 21v-7M4 10V3M12 21v-9M12 8V3M20 21v-5M20 12V3M2 14h4M10 8h4M18 16h4",
    async () => (await import("./options-page.ts")).mountOptionsPage,
  ),
];
