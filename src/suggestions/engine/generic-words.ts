/** Words that occur in so many texts that they aren't sufficient to identify a topic */

/** In the names of topics */
export const GENERIC_CATEGORY_WORDS: ReadonlySet<string> = new Set(
  [
    "auto bill book bookmark calendar currency diagram doctor document domain email extension interview motorcycle note pdf",
    "portfolio presentation reader resume rowing salary security shipping sign signature software speed staking stock",
    "support taxi tracking training video whiteboard",
    "app best board card care check common day digital file free general guide help idea life line list machine making management",
    "model new online open page paper personal place plan planning project public review right search self service system",
    "template test thing time tip tool type work world",
  ].flatMap((words) => words.split(" ")),
);

/** In the names of folders */
export const GENERIC_FOLDER_WORDS: ReadonlySet<string> = new Set([...GENERIC_CATEGORY_WORDS, "resource", "stuff"]);
