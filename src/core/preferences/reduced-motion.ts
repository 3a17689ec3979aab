/** Whether automatic motion is allowed. Check before each animation. */

/** Whether motion is turned off in this page */
export function isMotionTurnedOff(): boolean {
  const { classList } = document.body;
  return classList.contains("reducedMotion") || classList.contains("reducedMotionExtension");
}

/** Whether motion is turned off, or the system prefers reduced motion and the user hasn't chosen full motion here */
export function isMotionReduced(): boolean {
  if (isMotionTurnedOff()) return true;
  const isChosen = document.body.classList.contains("motionPreferenceOn");
  return !isChosen && matchMedia("(prefers-reduced-motion: reduce)").matches;
}
