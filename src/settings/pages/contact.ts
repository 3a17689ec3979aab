/** The makers of Dovenix, and how to contact them */
import { WEBSITE_ADDRESS } from "../../../shared/protocol/index.ts";
import { outsideLink } from "../../core/addresses/index.ts";
import { SETTINGS_PAGE_PLACES, type SettingsPage } from "../../core/ui/index.ts";
import { type LinkCardOptions, makeLinkCard } from "./link-card.ts";
import { PAGE_ICONS } from "./page-icons.ts";

const cards = (): LinkCardOptions[] => [
  {
    name: "[[Our website =stcweb]]",
    text: "[[What Dovenix is, and what comes next. =stcwet]]",
    address: WEBSITE_ADDRESS,
    icon: "M2 12a10 10 0 1 0 20 0 10 10 0 1 0-20 0M12 2a14.5 14.5 0 0 0 0 20 14.5 14.5 0 0 0 0-20M2 12h20",
  },
  {
    name: "[[Write to us =stcwri]]",
    text: "[[Questions, ideas, and anything that doesn’t work. =stcwrt]]",
    address: `${WEBSITE_ADDRESS}/contact`,
    icon: "M22 7l-8.991 5.727a2 2 0 0 1-2.009 0L2 7M4 4h16a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2z",
  },
  {
    name: "[[Facebook Like =d6a2ca]]",
    text: "[[Give us a like on Facebook to help increase our visibility there. =d6a2cb]]",
    address: outsideLink("FACEBOOK"),
    icon: "M15 5.88 14 10h5.83a2 2 0 0 1 1.92 2.56l-2.33 8A2 2 0 0 1 17.5 22H4a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2h2.76a2 2 0 0 0 1.79-1.11L12 2a3.13 3.13 0 0 1 3 3.88M7 10v12",
  },
  {
    name: "[[Privacy =hvpfn7]]",
    text: "[[What we store, and for how long. =stcprt]]",
    address: `${WEBSITE_ADDRESS}/policy/privacy`,
    icon: `${PAGE_ICONS.security}M9 12l2 2 4-4`,
  },
  {
    name: "[[Legal notice =n9dsz6]]",
    text: "[[Who is responsible for Dovenix. =stcimt]]",
    address: `${WEBSITE_ADDRESS}/imprint`,
    icon: "M14 2v4a2 2 0 0 0 2 2h4M10 9H8M16 13H8M16 17H8M15 2H6a2 2 0 0 0-2 2v16a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2V7z",
  },
];

export const contactPage: SettingsPage = {
  name: "contact",
  place: SETTINGS_PAGE_PLACES.contact,
  label: "Dovenix",
  icon: PAGE_ICONS.contact,
  isShown: () => true,
  mount(body) {
    // Cards without an address in this build are left out.
    body.append(
      ...cards()
        .filter(({ address }) => address)
        .map((card) => makeLinkCard(card).element),
    );
  },
};
