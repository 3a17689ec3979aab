/**
 * All ways of using Dovenix. Their keys are the names by which clients identify themselves when they open an account.
 */
import { type ClientKind, WEBSITE_ADDRESS } from "../../../../shared/protocol/index.ts";
import { type OutsidePlace, outsideLink } from "../../../core/addresses/index.ts";
import { lang } from "../../../core/texts/index.ts";
import { fill } from "../../../core/ui/index.ts";
import type { LinkCardOptions } from "../link-card.ts";
import { PAGE_ICONS } from "../page-icons.ts";

/** If one of a family is used, the others are less important. */
export type WayFamily = "extension" | "desktop" | "mobile" | "developer";

export interface Way extends LinkCardOptions {
  readonly modality: ClientKind;
  readonly kind: WayFamily;
  /** Its general importance */
  readonly priority: number;
}

const DESKTOP = "M4 3h16a2 2 0 0 1 2 2v10a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM8 21h8M12 17v4";
const TERMINAL = "M12 19h8M4 17l6-6-6-6";
const LAUNCHER = "m21 21-4.34-4.34M3 11a8 8 0 1 0 16 0 8 8 0 1 0-16 0";
const ASSISTANT =
  "M12 8V4H8M6 8h12a2 2 0 0 1 2 2v8a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2zM2 14h2M20 14h2M15 13v2M9 13v2";

function extension(modality: ClientKind, browser: string, priority: number, shop: OutsidePlace): Way {
  const named = (text: string) => fill(lang(text), { browser });
  return {
    modality,
    kind: "extension",
    priority,
    icon: PAGE_ICONS.extension,
    name: named("[[{browser} Extension =stwexn]]"),
    text: named("[[Save and open bookmarks from {browser} with the Dovenix extension. =stwext]]"),
    action: named("[[Add to {browser} =stwexa]]"),
    address: outsideLink(shop),
  };
}

export const ways = (): Way[] => [
  {
    modality: "extension-chrome",
    kind: "extension",
    priority: 100,
    icon: PAGE_ICONS.extension,
    name: "[[Chrome Extension =mod9a6]]",
    text: "[[Save and open bookmarks from Chrome with the Dovenix extension. =mod9a7]]",
    action: "[[Add to Chrome =mod9e9]]",
    address: outsideLink("CHROME"),
  },
  extension("extension-firefox", "Firefox", 90, "FIREFOX"),
  extension("extension-edge", "Edge", 85, "EDGE"),
  extension("extension-safari", "Safari", 85, "SAFARI"),
  {
    modality: "desktop-windows",
    kind: "desktop",
    priority: 80,
    icon: DESKTOP,
    name: "[[Dovenix for Windows =stwwin]]",
    text: "[[One shortcut brings up your bookmarks over whatever you are doing. =stwdet]]",
    action: "[[Download =stwdow]]",
    address: `${WEBSITE_ADDRESS}/download/windows`,
  },
  {
    modality: "desktop-mac",
    kind: "desktop",
    priority: 80,
    icon: DESKTOP,
    name: "[[Dovenix for Mac =stwmac]]",
    text: "[[One shortcut brings up your bookmarks over whatever you are doing. =stwdet]]",
    action: "[[Download =stwdow]]",
    address: `${WEBSITE_ADDRESS}/download/mac`,
  },
  {
    modality: "mobile-ios",
    kind: "mobile",
    priority: 70,
    icon: PAGE_ICONS.mobile,
    name: "[[Dovenix for iPhone and iPad =stwios]]",
    text: "[[Your bookmarks on the go. =stwmot]]",
    action: "[[Get the app =stwget]]",
    address: outsideLink("IOS"),
  },
  {
    modality: "mobile-android",
    kind: "mobile",
    priority: 70,
    icon: PAGE_ICONS.mobile,
    name: "[[Dovenix for Android =stwroi]]",
    text: "[[Your bookmarks on the go. =stwmot]]",
    action: "[[Get the app =stwget]]",
    address: outsideLink("ANDROID"),
  },
  {
    modality: "mcp",
    kind: "developer",
    priority: 60,
    icon: ASSISTANT,
    name: "[[AI applications =stwain]]",
    text: "[[Let an assistant look things up in your bookmarks. =stwait]]",
    action: "[[How to connect one =stwaia]]",
    address: `${WEBSITE_ADDRESS}/connect/mcp`,
  },
  {
    modality: "raycast",
    kind: "developer",
    priority: 50,
    icon: LAUNCHER,
    name: "Raycast",
    text: "[[Find bookmarks from the launcher on your Mac. =stwrat]]",
    action: fill(lang("[[Add to {browser} =stwexa]]"), { browser: "Raycast" }),
    address: outsideLink("RAYCAST"),
  },
  {
    modality: "cli",
    kind: "developer",
    priority: 40,
    icon: TERMINAL,
    name: "[[Command line =stwcln]]",
    text: "[[Add and find bookmarks from your scripts. =stwclt]]",
    action: "[[How to install it =stwcla]]",
    address: `${WEBSITE_ADDRESS}/connect/cli`,
  },
];
