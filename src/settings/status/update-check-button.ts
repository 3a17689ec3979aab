/**
 * A button that checks for a new version. It is busy until the state contains the result. If there is nothing new, it
 * is disabled for a while, because checking again immediately is pointless.
 */
import type { DesktopUpdateState } from "../../../shared/desktop/index.ts";
import { lang } from "../../core/texts/index.ts";

/** The state of the updates. The owner of the button knows whether it can check for them. */
export type UpdateState = Partial<DesktopUpdateState> & {
  /** Whether checking for updates is possible */
  canCheck?: boolean;
};

export interface UpdateCheckOptions {
  /** Starts a check. The result arrives as a new state. */
  check(): Promise<unknown>;
  /** Called if the check couldn't be started. */
  onError(error: unknown): void;
}

export interface UpdateCheckButton {
  /** `blocked`: another operation is running. */
  render(state: UpdateState, options?: { blocked?: boolean }): void;
  dispose(): void;
}

/** How long the button is disabled after a check without a newer version, in milliseconds */
const DISABLED_TIME = 300_000;

/** Whether a state contains the result of a check */
function isResult({ error, phase, status, supported }: UpdateState): boolean {
  if (phase === "checking") return false;
  return Boolean(error) || !supported || status === "available" || status === "current";
}

/** Makes a button check for updates. */
export function createUpdateCheckButton(
  button: HTMLButtonElement,
  { check, onError }: UpdateCheckOptions,
): UpdateCheckButton {
  const ended = new AbortController();
  let state: UpdateState = {};
  let isBlocked = false;
  let isChecking = false;
  /** When the last check ended, in milliseconds since the epoch */
  let lastCheck = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  button.ariaLive = "polite";

  const refresh = () => {
    clearTimeout(timer);
    const { canCheck, error, phase, status } = state;
    const isBusy = isChecking || phase === "checking";
    const rest = lastCheck + DISABLED_TIME - Date.now();
    const isResting = !error && status === "current" && rest > 0;
    button.textContent = lang(
      isBusy
        ? "[[Checking for updates … =aplook]]"
        : isResting
          ? "[[Just checked =usrest]]"
          : "[[Check for updates =uschck]]",
    );
    button.disabled =
      isBlocked || !canCheck || isBusy || isResting || phase === "downloading" || phase === "installing";
    button.ariaBusy = String(isBusy);
    if (isResting) timer = setTimeout(refresh, rest);
  };
  const begin = async () => {
    if (button.disabled) return;
    isChecking = true;
    lastCheck = 0;
    refresh();
    try {
      await check();
    } catch (error) {
      if (ended.signal.aborted) return;
      isChecking = false;
      refresh();
      onError(error);
    }
  };
  button.addEventListener("click", () => void begin(), { signal: ended.signal });

  return {
    render(next, { blocked = false } = {}) {
      if (ended.signal.aborted) return;
      state = next;
      isBlocked = blocked;
      if (isChecking && isResult(state)) {
        isChecking = false;
        if (!state.error && state.status === "current") lastCheck = Date.now();
      }
      if (state.lastUpdateCheck !== undefined) lastCheck = state.lastUpdateCheck;
      if (state.error || state.status === "available") lastCheck = 0;
      refresh();
    },
    dispose() {
      ended.abort();
      clearTimeout(timer);
    },
  };
}
