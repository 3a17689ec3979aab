/** Art and crafts. `category-lines.ts` says how the lines are read. */
export const artAndCrafts = `
`;
