/** The end of the application: whoever begins it, and whoever has to take it back. */
import { app } from "electron";
import { registerStoredHotkey } from "./hotkey.ts";
import { state } from "./state.ts";

/** Ends the application. The overlay, which otherwise only hides, closes now. */
export function quit(): void {
  state.isQuitting = true;
  app.quit();
}

/** An installation that was to end the application has failed. It runs on, and needs its shortcut again. */
export function takeBackQuitting(): void {
  state.isQuitting = false;
  registerStoredHotkey();
}
