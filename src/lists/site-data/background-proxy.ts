/**
 * Completes the titles, icons and descriptions of links while the user is inactive, one link at a time, starting with
 * the open lists. Stops immediately when the user moves the pointer, types or scrolls.
 */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { ProcedureError } from "../../server/requests/index.ts";
import {
  type AccountChanges,
  account,
  canEditItems,
  canUsePrivateProxy,
  onAccountChange,
} from "../../server/state/index.ts";
import { listHooks } from "../list-hooks.ts";
import { backgroundProxyActivityGate } from "./list-activity.ts";
import { nextBackgroundProxyRecord } from "./site-data-candidates.ts";
import { processRecordInBackground, SiteDataRefused, SiteDataTurnedOff } from "./site-data-of-link.ts";

/** From the end of one link to the start of the next, in milliseconds */
const PAUSE = 2000;

class BackgroundProxy {
  /** Whether the account has turned site data off. Nothing runs until the user turns it on again. */
  boolBackgroundProxyServerDisabled = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The link that is being processed */
  #current: StackRecord | undefined;
  /** Links that were tried without success. They are tried again after all others. */
  #visited = new WeakSet<StackRecord>();
  /** No link is started before this time, in milliseconds of the page's own clock. */
  #notBefore = 0;

  /** Continues as soon as the user is inactive. Called whenever links may be incomplete. */
  wakeBackgroundProxyProcessing = (): void => {
    if (this.#timer !== undefined || !this.#mayRun()) return;
    this.#timer = setTimeout(
      () => {
        this.#timer = undefined;
        void this.#runStep();
      },
      Math.max(0, this.#notBefore - performance.now()),
    );
  };

  /** Starts nothing new. Work that has started waits before it changes anything. */
  pause = (): void => {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  };

  /** Forgets everything about the account that is being left. */
  reset = (): void => {
    this.pause();
    this.#current = undefined;
    this.#visited = new WeakSet();
    this.#notBefore = 0;
    this.boolBackgroundProxyServerDisabled = false;
  };

  #mayRun(): boolean {
    return !this.boolBackgroundProxyServerDisabled && !this.#current && isEnabled() && !isPaused();
  }

  async #runStep(): Promise<void> {
    if (!this.#mayRun()) return;
    const record = nextBackgroundProxyRecord(this.#visited);
    if (!record) {
      this.#visited = new WeakSet();
      return;
    }
    this.#current = record;
    let continues = true;
    try {
      await processRecordInBackground(record);
    } catch (error) {
      if (this.#current === record) continues = this.#handleFailure(error, record);
    }
    // The account may have been left, and another one may be in use.
    if (this.#current !== record) return;
    this.#current = undefined;
    this.#notBefore = performance.now() + PAUSE;
    if (continues) this.wakeBackgroundProxyProcessing();
  }

  /** Returns whether it makes sense to continue with other links. */
  #handleFailure(error: unknown, record: StackRecord): boolean {
    if (codeOf(error) === REQUEST_CANCELED) return false;
    console.warn(`No site data for item ${record.stack_id}.`, error);
    if (error instanceof SiteDataRefused) {
      this.boolBackgroundProxyServerDisabled = error instanceof SiteDataTurnedOff;
      return false;
    }
    // A server error may be caused by this link, so try the others first. If the server can't be reached, that has
    // nothing to do with the link.
    const isUnanswered = error instanceof ProcedureError;
    if (!isUnanswered || error.status) this.#visited.add(record);
    return !isUnanswered;
  }
}

export const backgroundProxy = new BackgroundProxy();
const { pause, reset, wakeBackgroundProxyProcessing } = backgroundProxy;

/** Whether site data is turned on for the open account, and available to this page and its visitor */
function isEnabled(): boolean {
  const isOpen = account.sync !== undefined && !account.unloading && document.querySelector("#menuStack") !== null;
  return isOpen && canEditItems() && canUsePrivateProxy();
}

function isPaused(): boolean {
  return document.hidden || savesPower() || !backgroundProxyActivityGate.isIdle();
}

function savesPower(): boolean {
  try {
    return listHooks.isLowPowerMode?.() === true;
  } catch (error) {
    console.warn("Could not read native power-saving state.", error);
    return false;
  }
}

/** Starts the background work for the page. */
export function installBackgroundProxy(): void {
  backgroundProxyActivityGate.onActivity = pause;
  backgroundProxyActivityGate.onIdle = wakeBackgroundProxyProcessing;
  document.addEventListener("visibilitychange", () => {
    if (isPaused()) pause();
    else wakeBackgroundProxyProcessing();
  });
  account.setUnloading(reset);
  onAccountChange(
    "settings",
    ({ isSaved, name }) => {
      // Until the server has saved the setting, it would refuse.
      if (name !== "proxy" || !isSaved || !canUsePrivateProxy()) return;
      backgroundProxy.boolBackgroundProxyServerDisabled = false;
      wakeBackgroundProxyProcessing();
    },
    new AbortController().signal,
  );
  // The encryption key decides whether the server can read pages for the account.
  const follow = ({ step }: AccountChanges["encryption"]) => {
    if (step !== "key-changed") return;
    backgroundProxy.boolBackgroundProxyServerDisabled = false;
    wakeBackgroundProxyProcessing();
  };
  onAccountChange("encryption", follow, new AbortController().signal);
}
