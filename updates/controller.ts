/**
 * The steps of an application update: finding the latest release, downloading and installing it. An adapter does the
 * work that depends on the platform. The main process has one controller.
 */
import { compareVersions } from "../shared/protocol/index.ts";
import policy from "./policy.json";

/** Milliseconds between two periodic checks */
export const UPDATE_CHECK_INTERVAL: number = policy.checkIntervalMilliseconds;

/** A release in a feed. The controller only needs its version; all other members are passed on. */
export interface UpdateRelease {
  readonly version: string;
}

export interface UpdateAdapter<Release extends UpdateRelease> {
  /** Resolves with the latest release in the feed. */
  check(): Promise<Release>;
  /** Returns the record of the package that it downloaded and verified. */
  download(release: Release): Promise<Release>;
  /** Returns or resolves when the platform has accepted the installation. */
  install(downloaded: Release): void | Promise<void>;
}

export type UpdatePhase = "idle" | "checking" | "downloading" | "ready" | "installing" | "failed";

export interface UpdateControllerState {
  currentVersion: string;
  /** Empty before the first successful check */
  latestVersion: string;
  phase: UpdatePhase;
  /** The message of the last failure, until the next operation starts */
  error: string;
  status: "available" | "current" | "unknown";
  downloadedVersion: string;
  downloadedUpdateReady: boolean;
}

export interface UpdateController<Release extends UpdateRelease> {
  /** Checks for the latest release. During a download or an installation, this returns the selected release instead. */
  check(): Promise<Release | undefined>;
  /** Downloads the selected release, unless it was already downloaded. */
  download(): Promise<Release>;
  /**
   * Passes the downloaded package to the platform. Once accepted, the installation can't be started again until the
   * process ends.
   */
  install(): Promise<true>;
  /** Downloads and installs the release. */
  upgrade(): Promise<true>;
  getState(): UpdateControllerState;
  /** Calls the listener after every change. Returns a function that ends this. */
  onState(listener: (state: UpdateControllerState) => void): () => void;
  /** Reports a failure of the platform after it has accepted an installation. */
  reportError(cause: unknown): void;
}

interface UpdateControllerOptions<Release extends UpdateRelease> {
  currentVersion: string;
  adapter: UpdateAdapter<Release>;
  compare?: (current: string, latest: string) => number;
}

/**
 * Starts an operation whose promise all callers share. `keep` stores the promise, and is called with undefined just
 * before it settles.
 */
function share<Result>(
  operation: () => Promise<Result>,
  keep: (running: Promise<Result> | undefined) => void,
): Promise<Result> {
  let settle!: (outcome: Promise<Result>) => void;
  const shared = new Promise<Result>((resolve) => {
    settle = resolve;
  });
  // Stored before the operation starts, because a listener may request the same operation during its first change of
  // the state.
  keep(shared);
  settle(operation().finally(() => keep(undefined)));
  return shared;
}

/** An accepted installation, which is kept until the process ends or the platform reports a failure */
interface Installation {
  readonly accepted: Promise<true>;
  refusal?: { cause: unknown };
}

export function createUpdateController<Release extends UpdateRelease>({
  currentVersion,
  adapter,
  compare = compareVersions,
}: UpdateControllerOptions<Release>): UpdateController<Release> {
  let selected: Release | undefined;
  let downloaded: Release | undefined;
  let hasChecked = false;
  let phase: UpdatePhase = "idle";
  let error = "";
  let runningCheck: Promise<Release> | undefined;
  let runningDownload: Promise<Release> | undefined;
  let installation: Installation | undefined;
  const listeners = new Set<(state: UpdateControllerState) => void>();

  const isNewer = (version: string) => compare(currentVersion, version) > 0;

  function readyPackage(): Release | undefined {
    return downloaded && downloaded.version === selected?.version && isNewer(downloaded.version)
      ? downloaded
      : undefined;
  }

  function getState(): UpdateControllerState {
    const latestVersion = selected?.version ?? "";
    const isAvailable = latestVersion !== "" && isNewer(latestVersion);
    return {
      currentVersion,
      latestVersion,
      phase,
      error,
      status: isAvailable ? "available" : hasChecked ? "current" : "unknown",
      downloadedVersion: downloaded?.version ?? "",
      downloadedUpdateReady: readyPackage() !== undefined,
    };
  }

  function enter(next: UpdatePhase, message = ""): void {
    phase = next;
    error = message;
    for (const listener of [...listeners]) listener(getState());
  }

  function fail(cause: unknown): void {
    enter("failed", cause instanceof Error ? cause.message : String(cause));
  }

  async function runCheck(): Promise<Release> {
    try {
      enter("checking");
      const release: Release | null | undefined = await adapter.check();
      if (!release?.version || typeof release.version !== "string") {
        throw new Error("The update check did not return a release version.");
      }
      selected = release;
      hasChecked = true;
      if (downloaded?.version !== release.version) downloaded = undefined;
      enter(readyPackage() ? "ready" : "idle");
      return release;
    } catch (cause) {
      fail(cause);
      throw cause;
    }
  }

  async function runDownload(): Promise<Release> {
    if (runningCheck) await runningCheck;
    const ready = readyPackage();
    if (ready) return ready;
    const release = selected;
    if (!release || !isNewer(release.version)) throw new Error("No newer update is available to download.");
    try {
      enter("downloading");
      const record: Release | null | undefined = await adapter.download(release);
      if (record?.version !== release.version) {
        throw new Error("The downloaded update does not match the selected release.");
      }
      downloaded = record;
      enter("ready");
      return record;
    } catch (cause) {
      fail(cause);
      throw cause;
    }
  }

  function check(): Promise<Release | undefined> {
    if (runningCheck) return runningCheck;
    if (runningDownload || installation) return Promise.resolve(selected);
    return share(runCheck, (running) => {
      runningCheck = running;
    });
  }

  function download(): Promise<Release> {
    return (
      runningDownload ??
      share(runDownload, (running) => {
        runningDownload = running;
      })
    );
  }

  async function runInstall(attempt: Installation, record: Release): Promise<true> {
    try {
      enter("installing");
      await adapter.install(record);
    } catch (cause) {
      if (attempt.refusal?.cause !== cause) reportError(cause);
      throw cause;
    }
    // The platform may report a refusal before `install` returns without an error.
    if (attempt.refusal) throw attempt.refusal.cause;
    return true;
  }

  function install(): Promise<true> {
    if (installation) return installation.accepted;
    const record = readyPackage();
    if (!record || runningCheck || runningDownload) {
      return Promise.reject(new Error("No downloaded update is ready to install."));
    }
    let settle!: (outcome: Promise<true>) => void;
    const attempt: Installation = {
      accepted: new Promise((resolve) => {
        settle = resolve;
      }),
    };
    installation = attempt;
    settle(runInstall(attempt, record));
    return attempt.accepted;
  }

  function reportError(cause: unknown): void {
    if (installation) installation.refusal = { cause };
    installation = undefined;
    fail(cause);
  }

  return {
    check,
    download,
    install,
    upgrade: () => download().then(install),
    getState,
    onState(listener) {
      const entry = (state: UpdateControllerState) => listener(state);
      listeners.add(entry);
      return () => void listeners.delete(entry);
    },
    reportError,
  };
}
