/** Fitness and sport. `category-lines.ts` says how the lines are read. */
export const fitnessAndSport = `
`;
