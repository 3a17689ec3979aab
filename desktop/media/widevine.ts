/** Waits for the component that decrypts protected media. Only some builds of the platform have one. */
import type { Distribution } from "../build-config.ts";

/** The platform's service that installs such components, as far as we use it. */
export interface ComponentService {
  whenReady(): Promise<unknown>;
}

export interface ProtectedPlayback {
  status: "not-enabled" | "ready" | "unavailable";
}

const LONGEST_WAIT = 15_000;

/** Answers once protected media can play, or once it is clear that it won't in this run. Never rejects. */
export async function initializeWidevine(
  components: ComponentService | undefined,
  distribution: Distribution,
): Promise<ProtectedPlayback> {
  if (distribution !== "direct") return { status: "not-enabled" };
  let timer: NodeJS.Timeout | undefined;
  try {
    if (!components) throw new Error("this build of the platform has no component for it");
    const tooLate = new Promise<never>((_resolve, reject) => {
      timer = setTimeout(() => reject(new Error("its component was not ready in time")), LONGEST_WAIT);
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
