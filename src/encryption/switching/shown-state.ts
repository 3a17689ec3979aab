/**
 * Keeps the switches for encryption in the settings up to date with the actual state, even if the user has canceled a
 * change.
 */

const displays = new Set<() => unknown>();

/** Keeps a display up to date until the signal ends it. */
export function displayEncryptionState(show: () => unknown, signal: AbortSignal): void {
  displays.add(show);
  signal.addEventListener("abort", () => displays.delete(show), { once: true });
}

/** Updates the settings with the state of the account and this device. */
export async function showEncryptionState(): Promise<void> {
  await Promise.all([...displays].map((show) => show()));
}
