/**
 * Fills in what links lack, title, icon and description, while people leave the lists alone: one link at a time, and those of
 * the open lists first of all. It stops as soon as somebody moves, types or scrolls.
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

/** From the end of one link to the start of the next, in milliseconds. */
const REST = 2000;

class BackgroundProxy {
  /** The account has turned site data off: nothing runs until it has turned them on again. */
  boolBackgroundProxyServerDisabled = false;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The link that is being worked on. */
  #current: StackRecord | undefined;
  /** Links that had their turn in vain. They get another one after all the others. */
  #visited = new WeakSet<StackRecord>();
  /** No link begins before this time of the page's own clock, in milliseconds. */
  #notBefore = 0;

  /** Goes on as soon as that disturbs nobody. Called whenever there may be links that lack something. */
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

  /** Lets nothing begin. What has begun waits by itself before it changes anything. */
  pause = (): void => {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  };

  /** Forgets the account that is being left. */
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
    let goesOn = true;
    try {
      await processRecordInBackground(record);
    } catch (error) {
      if (this.#current === record) goesOn = this.#takeFailure(error, record);
    }
    // The account may have been left, and another one be at work.
    if (this.#current !== record) return;
    this.#current = undefined;
    this.#notBefore = performance.now() + REST;
    if (goesOn) this.wakeBackgroundProxyProcessing();
  }

  /** Answers whether other links may fare better. */
  #takeFailure(error: unknown, record: StackRecord): boolean {
    if (codeOf(error) === REQUEST_CANCELED) return false;
    console.warn(`No site data for item ${record.stack_id}.`, error);
    if (error instanceof SiteDataRefused) {
      this.boolBackgroundProxyServerDisabled = error instanceof SiteDataTurnedOff;
      return false;
    }
    // A server that fails may do so because of the link. One that can't be reached may not.
    const isUnanswered = error instanceof ProcedureError;
    if (!isUnanswered || error.status) this.#visited.add(record);
    return !isUnanswered;
  }
}

export const backgroundProxy = new BackgroundProxy();
const { pause, reset, wakeBackgroundProxyProcessing } = backgroundProxy;

/** Whether the open account has its links read, and this page and its visitor can do what belongs to it. */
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

/** Lets it work whenever the lists are at rest. */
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
      // Before the server knows of it, it would refuse.
      if (name !== "proxy" || !isSaved || !canUsePrivateProxy()) return;
      backgroundProxy.boolBackgroundProxyServerDisabled = false;
      wakeBackgroundProxyProcessing();
    },
    new AbortController().signal,
  );
  // Whether the server may read pages depends on it.
  const follow = ({ step }: AccountChanges["encryption"]) => {
    if (step !== "key-changed") return;
    backgroundProxy.boolBackgroundProxyServerDisabled = false;
    wakeBackgroundProxyProcessing();
  };
  onAccountChange("encryption", follow, new AbortController().signal);
}
