/**
 * Returns a fixed text that differs from the one the test sets.
 */
export const weather = (): string => "rain";
