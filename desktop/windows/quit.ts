/** Ends the application, for whoever the user told so. */
import { app } from "electron";
import { state } from "../state.ts";

/** Ends the application. The overlay, which otherwise only hides, closes now. */
export function quit(): void {
  state.isQuitting = true;
  app.quit();
}
