/**
 * Makes the bird in the header nod while the pointer is on it. When the pointer leaves, it returns to its pose or
 * finishes its nod.
 */
import { isMotionTurnedOff } from "../core/preferences/index.ts";

/** The maximum number of movements while the pointer stays on the logo */
const MAX_ITERATIONS = 40;

/**
 * Starts and stops the animation of a logo, which is defined in the stylesheet, paused, and alternates between two
 * directions.
 */
export function bindLogoAnimation(logo: HTMLElement, signal: AbortSignal): void {
  const boxes = [...logo.querySelectorAll(".top-left-logo-animation .box")];
  const first = boxes[0];
  if (!first) return;
  let isHovering = false;
  let iterations = 0;
  let hoverIterations = 0;
  let frame = 0;

  // Not stored, because elements get new animations after they were hidden.
  const animations = () => boxes.flatMap((box) => box.getAnimations().slice(0, 1));
  const stop = () => {
    cancelAnimationFrame(frame);
    for (const animation of animations()) animation.pause();
    iterations = 0;
  };
  const resume = () => {
    cancelAnimationFrame(frame);
    if (isHovering && hoverIterations >= MAX_ITERATIONS) return;
    if (isMotionTurnedOff()) stop();
    else for (const animation of animations()) animation.play();
  };

  /** Moves the boxes back to the start of their period, in the same time as they have taken so far. */
  const rewind = (duration: number) => {
    const moves = animations().map((animation) => {
      const start = Number(animation.currentTime);
      animation.pause();
      return { animation, start, phase: start % (2 * duration) };
    });
    const length = moves[0]!.phase;
    let startedAt: number | undefined;
    const draw = (time: number) => {
      if (isHovering) return;
      startedAt ??= time;
      const progress = Math.min(1, (time - startedAt) / length);
      for (const { animation, phase, start } of moves) animation.currentTime = start - phase * progress;
      if (progress === 1) stop();
      else frame = requestAnimationFrame(draw);
    };
    frame = requestAnimationFrame(draw);
  };

  const settle = () => {
    if (isMotionTurnedOff()) {
      stop();
      return;
    }
    const [animation] = animations();
    const duration = Number(animation?.effect?.getComputedTiming().duration);
    if (!animation || !(duration > 0)) return;
    const phase = Number(animation.currentTime) % (2 * duration);
    if (phase <= 1) stop();
    // If it is already moving back, the animation ends on its own.
    else if (phase < duration) rewind(duration);
  };

  const setHover = (isOn: boolean) => {
    if (isOn === isHovering) return;
    isHovering = isOn;
    if (isOn) resume();
    else {
      hoverIterations = 0;
      settle();
    }
  };
  const followFocus = () => requestAnimationFrame(() => setHover(logo.matches(":hover, :focus-visible")));

  logo.addEventListener("pointerenter", () => setHover(true));
  logo.addEventListener("pointerleave", () => setHover(false));
  document.addEventListener("focusin", followFocus, { signal });
  document.addEventListener("focusout", followFocus, { signal });
  first.addEventListener("animationstart", () => isMotionTurnedOff() && stop());
  first.addEventListener("animationiteration", () => {
    iterations++;
    if (isHovering) hoverIterations++;
    if (isHovering ? hoverIterations >= MAX_ITERATIONS : iterations % 2 === 0) stop();
  });
  followFocus();
}
