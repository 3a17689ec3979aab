/** The number of suggestions for a new bookmark, which are displayed in pairs */

/** 2 or 4, the default. Throws for anything else. */
export function normalizeAddHelperRecommendationLimit(value: unknown = 4): 2 | 4 {
  const limit = Number(value);
  if (limit !== 2 && limit !== 4) throw new RangeError(`The number of suggestions has to be 2 or 4, not ${value}.`);
  return limit;
}
