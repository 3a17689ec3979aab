/** Getting things done. `category-lines.ts` says how the lines are read. */
export const gettingThingsDone = `
`;
