/** The end of the application, as far as it can be taken back. */
import { registerStoredHotkey } from "../hotkey/index.ts";
import { mediaKeys } from "../media/index.ts";
import { state } from "../state.ts";

/** An installation that was to end the application has failed. It runs on, and needs its shortcuts again. */
export function takeBackQuitting(): void {
  state.isQuitting = false;
  registerStoredHotkey();
  mediaKeys.renew();
}
