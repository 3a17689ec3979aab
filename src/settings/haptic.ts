/** Vibrates after a press if the device supports it. The panel strip implements this. */
export function playHaptic(pattern?: "gear" | "double"): void {
  window.dispatchEvent(new CustomEvent("dovenix-interface-haptic", { detail: pattern ? { pattern } : null }));
}
