/**
 * A sample account for the lists: a few realistic folders, a folder with 10,000 links, and 50,000 items in about 500
 * folders in total. Always the same.
 */
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import {
  FOLDER,
  LINK,
  type StackMap,
  type StackRecord,
  TEXT_DOCUMENT,
} from "../../../shared/bookmarks/stack-record.ts";

export const SAMPLE_ACCOUNT = "a".repeat(30);
/** The folder with 10,000 links */
export const LARGE_FOLDER = 18;

/**
 * Together 10,000 links, 490 archive folders and 490 × 81 = 39,690 links in them: 50,180 items
 * besides the few written out below.
 */
const LARGE_SIZE = 10_000;
const ARCHIVES = 490;
const ARCHIVE_SIZE = 81;

type Sample = [id: number, title: string, icon?: string];

/** Folder id → its items. Items without the name of an icon are folders; with "" they are links without an icon. */
const FOLDERS: Record<number, Sample[]> = {
  0: [
    [11, "Kitchen"],
    [12, "Reading pile"],
    [10, "Flat hunt"],
    [14, "Music"],
    [15, "Studio Halm"],
    [17, "Balcony garden"],
    [13, "Geschenkideen"],
    [18, "Everything since 1998"],
    [19, "Papers to cite"],
    [31, "Packing list for Föhr", "document"],
    [32, "Tram departures", "tram"],
    [33, "Library renewals", "book"],
    [34, "Saturday radio", "radio"],
    [35, "Rye bread, three days", "bread"],
  ],
  10: [
    [42, "Leipzig"],
    [46, "Dresden"],
    [44, "Umzug & Behörden"],
    [51, "Questions for the viewing", "document"],
    [52, "Moving boxes", "box"],
    [53, "Mietspiegel", "ring"],
    [54, "What can I afford?", "bars"],
    [55, "Rooms by the week", "moon"],
  ],
  42: [
    [68, "Besichtigungen"],
    [67, "Too small, but lovely"],
    [71, "Altbau, bay window", "window"],
    [72, "Top floor, no lift", "key"],
    [73, "Genossenschaftswohnung am Kanal", "wave"],
    [74, "Two rooms and a garden", "leaf"],
    [75, "Schools near the Auwald", "sun"],
    [76, "Neighbours’ forum", "home"],
    [77, "Map of quiet streets", "moon"],
    [78, "Bike there in 12 minutes", "ring"],
    [79, "Night trains south", "peak"],
  ],
  68: [
    [81, "April"],
    [82, "Address of the landlord", ""],
  ],
  12: [
    [83, "Sleep and the memory of places", "book"],
    [84, "A short history of the index card", "quill"],
  ],
};

/**
 * The three lists have 12, 9 and 5 entries. Changing a length changes which titles and icons meet
 * in links(), and so the sample that tests may rely on.
 */
const SITES = ["bars", "book", "box", "key", "leaf", "moon", "peak", "plum", "quill", "ring", "sun", "wave"];
const SUBJECTS = ["Letters", "Maps", "Tides", "Bread", "Index cards", "Night trains", "Pavements", "Birds", "Paper"];
/**
 * The asterisk marks the place of the subject. Only the first one in a title is replaced.
 */
const TITLES = ["* by ear", "A short history of *", "Why * matter", "Notes on *, ten years later", "*"];

/**
 * The kind follows from the icon: undefined makes a folder, "document" a text document, and any
 * other string a link, even an empty one. The id inside the sample is skipped, since stack_id
 * already carries it.
 */
function record(stack_id: number, parent_id: number, order_id: number, [, nickname, icon]: Sample): StackRecord {
  const is_url = icon === undefined ? FOLDER : icon === "document" ? TEXT_DOCUMENT : LINK;
  return {
    stack_id,
    parent_id,
    order_id,
    is_url,
    nickname,
    value: is_url === LINK ? `https://www.example.org/${stack_id}` : "",
    icon: is_url === LINK && icon ? `sites/${icon}.svg` : "",
    description: "",
    tags: "",
    notes: "",
    title: "",
    keywords: "",
    wordcloud: "",
    ete_index: 0,
    decrypted: true,
  };
}

/**
 * Steps of 7 through 5 titles and of 5 through 12 icons reach every entry, because these numbers
 * share no divisor. Index 3 gives "Bread", title 21 % 5 = 1 and icon 15 % 12 = 3: "A short history
 * of Bread 4" with "key". The number at the end keeps names distinct when the pattern repeats
 * after 180 links.
 */
function* links(parentId: number, firstId: number, count: number): Generator<StackRecord> {
  for (let index = 0; index < count; index++) {
    const subject = SUBJECTS[index % SUBJECTS.length]!;
    const title = TITLES[(index * 7) % TITLES.length]!.replace("*", subject);
    const id = firstId + index;
    yield record(id, parentId, index + 1, [id, `${title} ${index + 1}`, SITES[(index * 5) % SITES.length]!]);
  }
}

/** Creates the tree. `isLarge` adds the 50,000 items. */
export function makeSampleTree(isLarge = true): StackMap {
  const records: StackRecord[] = [];
  // Object.entries returns the folder ids as strings, so they are turned back into numbers.
  // Positions start at 1 within each folder.
  for (const [parentId, items] of Object.entries(FOLDERS)) {
    items.forEach((sample, index) => {
      records.push(record(sample[0], Number(parentId), index + 1, sample));
    });
  }
  // Without the large part, folder 18 still exists but is empty.
  if (isLarge) {
    records.push(...links(LARGE_FOLDER, 100_000, LARGE_SIZE));
    // Ids must not overlap. Archives use 1000 to 1489 and the large folder 100,000 to 109,999. The
    // links of archive 0 start at 200,000, those of archive 1 at 200,081, and the last one is
    // 239,689. Larger sizes have to keep these ranges apart.
    for (let index = 0; index < ARCHIVES; index++) {
      const id = 1000 + index;
      records.push(record(id, 15, index + 1, [id, `Archive ${index + 1}`]));
      records.push(...links(id, 200_000 + index * ARCHIVE_SIZE, ARCHIVE_SIZE));
    }
  }
  return makeStackMap(records);
}
