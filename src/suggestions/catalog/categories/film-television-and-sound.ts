/** Film, television and sound. `category-lines.ts` says how the lines are read. */
export const filmTelevisionAndSound = `
`;
