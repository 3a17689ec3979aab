/** Garden and nature at home. `category-lines.ts` says how the lines are read. */
export const gardenAndNatureAtHome = `
`;
