/** Has the page of a collection follow its settings while an administrator changes them there, and when the server refuses one. */
import {
  COLLECTION_SETTINGS,
  type CollectionScene,
  type CollectionSettingName,
  SHARED_LOOK,
} from "../../../shared/protocol/index.ts";
import { type AnySetting, followSetting } from "../../server/state/index.ts";
import { applyPublicBranding } from "./branding.ts";
import { applyKioskSettings } from "./kiosk.ts";
import { applyPublicDisplaySettings } from "./public-display.ts";

/** What shows a group. Who may see the page, and what a click does, isn't seen until then. */
const SHOWN: Partial<Record<CollectionScene, readonly (() => void)[]>> = {
  // The kiosk greets people with the logo and the name.
  branding: [applyPublicBranding, applyKioskSettings],
  kiosk: [applyKioskSettings],
  display: [applyPublicDisplaySettings],
};

export function followCollectionSettings(visit: AbortSignal): void {
  const due = new Set<() => void>();
  let isFirst = true;
  const follow = (name: AnySetting, scene: CollectionScene) => {
    const show = () => {
      // The page has just been dressed.
      if (isFirst) return;
      // An answer may bring many at once.
      if (!due.size) queueMicrotask(showDue);
      for (const apply of SHOWN[scene]!) due.add(apply);
    };
    if (SHOWN[scene]) followSetting(name, show, visit);
  };
  const showDue = () => {
    const all = [...due];
    due.clear();
    if (!visit.aborted) for (const apply of all) apply();
  };
  for (const name of Object.keys(COLLECTION_SETTINGS) as CollectionSettingName[]) {
    follow(name, name.split(".")[0] as CollectionScene);
  }
  for (const name of SHARED_LOOK) follow(name, "display");
  isFirst = false;
}
