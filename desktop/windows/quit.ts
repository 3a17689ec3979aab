/** Quits the application because the user has asked for it. */
import { app } from "electron";
import { state } from "../state.ts";

/** Quits the application. This also closes the overlay, which otherwise would only be hidden. */
export function quit(): void {
  state.isQuitting = true;
  app.quit();
}
