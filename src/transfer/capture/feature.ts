/** Starts the bridge to the browser extension in pages that run in it. All others never load it. */
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { extensionRuntime } from "./extension-runtime.ts";

/** Whether the page runs in the extension */
export function hasExtension(): boolean {
  return isOutsideDesktop && extensionRuntime() !== undefined;
}

export function loadExtensionBridge(): Promise<typeof import("./extension-bridge.ts")> {
  return import("./extension-bridge.ts");
}

export async function startCapture(visit: AbortSignal): Promise<void> {
  if (!hasExtension()) return;
  const { connectExtension, update_stack_list } = await loadExtensionBridge();
  if (visit.aborted) return;
  connectExtension(visit);
  update_stack_list();
}
