/**
 * A button that looks for a newer version. It is busy until the state of the updates says what was found, and rests for a while
 * when there was nothing: nobody needs to ask again at once.
 */
import type { DesktopUpdateState } from "../../../shared/desktop/index.ts";
import { lang } from "../../core/texts/index.ts";

/** How the updates stand. Whoever shows the button knows whether it can look for them. */
export type UpdateState = Partial<DesktopUpdateState> & {
  /** There is a way to look for updates. */
  canCheck?: boolean;
};

export interface UpdateCheckOptions {
  /** Begins a check; what it finds comes as a new state. */
  check(): Promise<unknown>;
  /** The check could not begin. */
  onError(error: unknown): void;
}

export interface UpdateCheckButton {
  /** `blocked`: something else is under way. */
  render(state: UpdateState, options?: { blocked?: boolean }): void;
  dispose(): void;
}

/** How long the button rests after a check that has found nothing newer, in milliseconds. */
const REST = 300_000;

/** Whether a state says how a check has ended. */
function isResult({ error, phase, status, supported }: UpdateState): boolean {
  if (phase === "checking") return false;
  return Boolean(error) || !supported || status === "available" || status === "current";
}

/** Makes a button look for updates. */
export function createUpdateCheckButton(
  button: HTMLButtonElement,
  { check, onError }: UpdateCheckOptions,
): UpdateCheckButton {
  const ended = new AbortController();
  let state: UpdateState = {};
  let isBlocked = false;
  let isChecking = false;
  /** When the last check was over, in milliseconds since the epoch. */
  let lastCheck = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  button.ariaLive = "polite";

  const refresh = () => {
    clearTimeout(timer);
    const { canCheck, error, phase, status } = state;
    const isBusy = isChecking || phase === "checking";
    const rest = lastCheck + REST - Date.now();
    const isResting = !error && status === "current" && rest > 0;
    button.textContent = lang(
      isBusy
        ? "[[Looking for a newer version … =aplook]]"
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
