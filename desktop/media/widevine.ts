/** Waits for the component that decrypts protected media. Only some builds of Electron contain it. */
import type { Distribution } from "../build-config.ts";

/** The part of Electron's component service that is used here */
export interface ComponentService {
  whenReady(): Promise<unknown>;
}

export interface ProtectedPlayback {
  status: "not-enabled" | "ready" | "unavailable";
}

const MAX_WAIT = 15_000;

/** Resolves when protected media can be played, or when it is certain that it can't be in this run. Never rejects. */
export async function initializeWidevine(
  components: ComponentService | undefined,
  distribution: Distribution,
): Promise<ProtectedPlayback> {
  if (distribution !== "direct") return { status: "not-enabled" };
  let timer: NodeJS.Timeout | undefined;
  try {
    if (!components) throw new Error("this build of the desktop runtime doesn't contain its component");
    const tooLate = new Promise<never>((_resolve, reject) => {
      timer = setTimeout(() => reject(new Error("its component was not ready in time")), MAX_WAIT);
    });
    await Promise.race([components.whenReady(), tooLate]);
    console.info("[Dovenix media] Protected media can play.");
    return { status: "ready" };
  } catch (error) {
    console.info("[Dovenix media] Protected media can't play:", error instanceof Error ? error.message : error);
    return { status: "unavailable" };
  } finally {
    clearTimeout(timer);
  }
}
