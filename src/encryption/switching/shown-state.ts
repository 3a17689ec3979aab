/** The switches of encryption in the settings show what is so, whatever somebody has begun and left. */

const displays = new Set<() => unknown>();

/** Has a display follow until the signal ends. */
export function displayEncryptionState(show: () => unknown, signal: AbortSignal): void {
  displays.add(show);
  signal.addEventListener("abort", () => displays.delete(show), { once: true });
}

/** Has the settings show what holds for the account and this device. */
export async function showEncryptionState(): Promise<void> {
  await Promise.all([...displays].map((show) => show()));
}
