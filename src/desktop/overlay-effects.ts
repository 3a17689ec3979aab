/** The page's part in showing and hiding the overlay: the main process fades the window, the page moves its sheets. */
import { isMotionTurnedOff } from "../core/preferences/index.ts";
import { completeDesktopOverlayHide, completeDesktopOverlayShow } from "./desktop-bridge.ts";

const OPEN = "desktop-overlay-open-effect";
const CLOSE = "desktop-overlay-close-effect";
const INPUT_BLOCKED = "desktop-overlay-input-blocked";

const EFFECT_TIME = 1000;
/** The sheets reach their positions long before the effect ends. */
const SHOW_BLOCK_TIME = 500;

let blockTimer: ReturnType<typeof setTimeout> | undefined;
let effectTimer: ReturnType<typeof setTimeout> | undefined;

function play(effect: string, blockTime: number, complete: () => void): void {
  clearTimeout(blockTimer);
  clearTimeout(effectTimer);
  const { classList } = document.body;
  classList.remove(OPEN, CLOSE, INPUT_BLOCKED);
  if (isMotionTurnedOff()) return;
  // An animation only restarts if the page has been without it.
  document.body.getBoundingClientRect();
  classList.add(effect, INPUT_BLOCKED);
  blockTimer = setTimeout(() => classList.remove(INPUT_BLOCKED), blockTime);
  effectTimer = setTimeout(() => {
    classList.remove(effect);
    complete();
  }, EFFECT_TIME);
}

/** Runs when the overlay is shown. */
export function playOverlayShowEffect(): void {
  play(OPEN, SHOW_BLOCK_TIME, completeDesktopOverlayShow);
}

/** Runs when the overlay starts to hide. */
export function playOverlayHideEffect(): void {
  play(CLOSE, EFFECT_TIME, completeDesktopOverlayHide);
}
