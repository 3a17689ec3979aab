/**
 * The entry script for the small player's window while nothing is playing. It has its own bridge, and no account or
 * server.
 */
import "../core/styles/base.css";
import type { EmptyPlayerBridge } from "../../shared/desktop/index.ts";
import { installFocus } from "../core/focus/index.ts";
import { installNotices } from "../core/notices/index.ts";
import { currentLanguage, setLanguage } from "../core/texts/index.ts";
import { startEmptyPlayer } from "../media/empty-player/index.ts";
// After the player's own styles, which it overrides
import "./empty-player/empty-player.css";

async function start(): Promise<void> {
  installNotices();
  installFocus();
  const language = currentLanguage();
  document.documentElement.lang = language;
  try {
    await setLanguage({ language, modified: 1 }, { writeLocal: false, writeCookie: false });
  } catch (error) {
    console.warn("[empty player] The texts could not be loaded.", error);
  }
  const bridge = globalThis.dovenixDesktop as unknown as EmptyPlayerBridge;
  startEmptyPlayer(bridge, document.querySelector<HTMLElement>(".media-window-actions")!);
}

start().catch((error: unknown) => console.error("[empty player] The player could not start.", error));
