/** Whether what moves by itself may do so. Asked each time that something is about to move. */

/** The page has turned motion off. */
export function isMotionTurnedOff(): boolean {
  const { classList } = document.body;
  return classList.contains("reducedMotion") || classList.contains("reducedMotionExtension");
}

/** The same, or the system asks for it and nobody has chosen full motion here. */
export function isMotionReduced(): boolean {
  if (isMotionTurnedOff()) return true;
  const isChosen = document.body.classList.contains("motionPreferenceOn");
  return !isChosen && matchMedia("(prefers-reduced-motion: reduce)").matches;
}
