/** Runs code that may fail, such as a look into a foreign element, without stopping its caller. */

const FOREIGN_FRAME = /^Permission denied to access property (?:"[^"]*"|'[^']*')(?: on cross-origin object)?\.?$/;

/**
 * The function's result, or the fallback when it throws. The error still reaches the page's uncaught errors, except the
 * refusal to look into a frame of another origin: nobody can do anything about that one.
 */
export function callGuarded<Result, Fallback = Result>(run: () => Result, fallback: Fallback): Result | Fallback {
  try {
    return run();
  } catch (error) {
    // Not by its class: an error of another frame has that frame's.
    if (!FOREIGN_FRAME.test(String((error as Partial<Error> | null)?.message))) reportUncaught(error);
    return fallback;
  }
}

function reportUncaught(error: unknown): void {
  if (typeof reportError === "function") reportError(error);
  else {
    setTimeout(() => {
      throw error;
    });
  }
}
