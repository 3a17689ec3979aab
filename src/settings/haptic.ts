/** Has the device answer a press, where it can: the panel strip plays it. */
export function playHaptic(pattern?: "gear" | "double"): void {
  window.dispatchEvent(new CustomEvent("dovenix-interface-haptic", { detail: pattern ? { pattern } : null }));
}
