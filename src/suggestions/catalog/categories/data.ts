/** Data. `category-lines.ts` says how the lines are read. */
export const data = `
`;
