/**
 * Updates a collection's page while an administrator changes its settings there, and after the server has refused a
 * change.
 */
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

/** The functions that apply each group of settings. Access and the effect of clicks have no visible part. */
const SHOWN: Partial<Record<CollectionScene, readonly (() => void)[]>> = {
  // The kiosk's greeting contains the logo and the name.
  branding: [applyPublicBranding, applyKioskSettings],
  kiosk: [applyKioskSettings],
  display: [applyPublicDisplaySettings],
};

export function followCollectionSettings(visit: AbortSignal): void {
  const due = new Set<() => void>();
  let isFirst = true;
  const follow = (name: AnySetting, scene: CollectionScene) => {
    const show = () => {
      // The settings have just been applied.
      if (isFirst) return;
      // An answer may contain many changes at once.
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
