/** Marketing and media work. `category-lines.ts` says how the lines are read. */
export const marketingAndMediaWork = `
`;
