/** Starts the bridge to the browser's extension in pages that run in it. All others never load it. */
import { isOutsideDesktop } from "../../core/preferences/index.ts";
import { extensionRuntime } from "./extension-runtime.ts";

export async function startCapture(visit: AbortSignal): Promise<void> {
  if (!isOutsideDesktop || !extensionRuntime()) return;
  const { connectExtension, update_stack_list } = await import("./extension-bridge.ts");
  if (visit.aborted) return;
  connectExtension(visit);
  update_stack_list();
}
