/** Runs code that may throw, such as an access to a foreign element, without stopping the caller. */

const FOREIGN_FRAME = /^Permission denied to access property (?:"[^"]*"|'[^']*')(?: on cross-origin object)?\.?$/;

/**
 * Returns the function's result, or the fallback if it throws. The error is still reported as uncaught, unless it only
 * says that a cross-origin frame can't be accessed.
 */
export function callGuarded<Result, Fallback = Result>(run: () => Result, fallback: Fallback): Result | Fallback {
  try {
    return run();
  } catch (error) {
    // Checks the message, not the class: an error from another frame is an instance of that frame's class.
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
