/**
 * Shows a page that was saved on this device. Its content is untrusted, so nothing in it runs, and it has no access to
 * our pages.
 */
import type { RouteAction } from "../../core/routing/index.ts";
import { installDesktopShell } from "../../desktop/index.ts";
import { snapshotStore } from "../../transfer/snapshots/index.ts";

export const snapshot: RouteAction = async (_params, [, , key = ""]) => {
  installDesktopShell();
  const address = await snapshotStore.getSnapshotUrl(key);
  if (!address) return;
  const frame = document.createElement("iframe");
  frame.className = "snapshotFrame";
  // An empty `sandbox` forbids everything.
  frame.setAttribute("sandbox", "");
  frame.title = key;
  frame.addEventListener("load", () => URL.revokeObjectURL(address), { once: true });
  frame.src = address;
  document.body.append(frame);
};
