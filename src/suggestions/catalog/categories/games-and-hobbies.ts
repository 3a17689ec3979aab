/** Games and hobbies. `category-lines.ts` says how the lines are read. */
export const gamesAndHobbies = `
`;
