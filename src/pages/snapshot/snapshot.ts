/** Shows a page that was saved on this device. It comes from others: nothing runs in it, and it reaches nothing of ours. */

import type { RouteAction } from "../../core/routing/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { snapshotStore } from "../../transfer/snapshots/index.ts";

export const snapshot: RouteAction = async (_params, [, , key = ""]) => {
  installDesktopShell();
  const address = await snapshotStore.getSnapshotUrl(key);
  if (!address) return;
  const frame = document.createElement("iframe");
  frame.className = "snapshotFrame";
  // Without a word in it, everything is forbidden.
  frame.setAttribute("sandbox", "");
  frame.title = key;
  frame.addEventListener("load", () => URL.revokeObjectURL(address), { once: true });
  frame.src = address;
  document.body.append(frame);
};
