/** Safety and engineering in depth. `category-lines.ts` says how the lines are read. */
export const safetyAndEngineeringInDepth = `
`;
