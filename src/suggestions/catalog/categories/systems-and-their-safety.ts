/** Systems and their safety. `category-lines.ts` says how the lines are read. */
export const systemsAndTheirSafety = `
`;
