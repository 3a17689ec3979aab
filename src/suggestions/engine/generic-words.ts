/** Words that stand in so many texts that they alone prove no topic. */

/** In the names of topics. */
export const GENERIC_CATEGORY_WORDS: ReadonlySet<string> = new Set(
  [
    "auto bill book bookmark calendar currency diagram doctor document domain email extension interview motorcycle note pdf",
    "portfolio presentation reader resume rowing salary security shipping sign signature software speed staking stock",
    "support taxi tracking training video whiteboard",
    "app art blog business card chat check code collection community course data design development download file game guide",
    "help home idea image learning library link list management map market media news online page photo plan planning",
    "product project review search service shop tool web work",
  ].flatMap((words) => words.split(" ")),
);

/** In the names of folders. */
export const GENERIC_FOLDER_WORDS: ReadonlySet<string> = new Set([...GENERIC_CATEGORY_WORDS, "resource", "stuff"]);
