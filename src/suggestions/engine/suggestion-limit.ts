/** How many suggestions fit beside a new bookmark: they stand in pairs. */

/** 2 or 4, which is also the default. Anything else is a mistake of the caller. */
export function normalizeAddHelperRecommendationLimit(value: unknown = 4): 2 | 4 {
  const limit = Number(value);
  if (limit !== 2 && limit !== 4) throw new RangeError(`There are 2 or 4 suggestions, not ${value}.`);
  return limit;
}
