/** Architecture and home. `category-lines.ts` says how the lines are read. */
export const architectureAndHome = `
`;
