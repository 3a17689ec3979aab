/** What happens when quitting the application is canceled */
import { registerStoredHotkey } from "../hotkey/index.ts";
import { mediaKeys } from "../media/index.ts";
import { state } from "../state.ts";

/** Called when an installation that should have ended the application has failed. Registers the shortcuts again. */
export function cancelQuitting(): void {
  state.isQuitting = false;
  registerStoredHotkey();
  mediaKeys.renew();
}
