/**
 * Measures whether the next track is found immediately in an account with 50,000 bookmarks, compared with visiting
 * every item of the same tree.
 */
import { type Figure, median } from "../scripts/bench.ts";
import {
  childrenInOrder,
  FOLDER,
  insertItem,
  LINK,
  type StackMap,
  type StackRecord,
} from "../shared/bookmarks/index.ts";
import {
  buildShuffledQueue,
  flattenFolder,
  neighbourInFolder,
  neighbourInList,
} from "../src/media/player/queue/play-queue.ts";

const FOLDERS = 2000;
const LINKS = 48_000;
const ROUNDS = 31;

/**
 * Ids 1 to 2,000 become folders and the remaining 48,000 links. The links are also returned in a
 * list, from which the rounds choose the current track.
 */
function makeTree(): { tree: StackMap; links: StackRecord[] } {
  const tree: StackMap = {};
  const links: StackRecord[] = [];
  for (let id = 1; id <= FOLDERS + LINKS; id++) {
    const is_url = id <= FOLDERS ? FOLDER : LINK;
    // Folders 1 to 7 are in the root, 8 to 15 in folder 1, and so on, so a parent is always
    // inserted before its children. For links, the multiplier shares no factor with 2,000 and
    // spreads them evenly, 24 to a folder: link 2,001 goes to folder 1,920.
    const parent_id = is_url === FOLDER ? Math.floor(id / 8) : 1 + ((id * 7919) % FOLDERS);
    const record = {
      stack_id: id,
      parent_id,
      order_id: 0,
      is_url,
      value: `https://a.example/${id}.mp4`,
    } as StackRecord;
    insertItem(tree, record, "end");
    if (is_url === LINK) links.push(record);
  }
  return { tree, links };
}

/** The least work that visiting every item requires */
function walk(tree: StackMap, folder: number): number {
  let count = 0;
  for (const record of childrenInOrder(tree, folder)) {
    count += record.is_url === FOLDER ? 1 + walk(tree, record.stack_id) : 1;
  }
  return count;
}

export async function measure(): Promise<Figure[]> {
  const { links, tree } = makeTree();
  const accept = () => true;
  const last = flattenFolder(tree, 0).findLast(({ is_url }) => is_url === LINK)!;
  // Built outside the timed part, so that the shuffle lookup below doesn't include making the
  // queue.
  const shuffle = buildShuffledQueue(tree, 0, last, accept, "shuffle", 1);
  // Steps of 1,543 start each round from a different link: 0, 1,543 and so on up to 46,290 in the
  // last of 31 rounds.
  const actions = {
    "a plain walk": () => walk(tree, 0),
    "next in the tree": (round: number) =>
      neighbourInFolder(tree, 0, links[(round * 1543) % LINKS]!, accept, { recursive: true, loop: true }),
    // Nothing else is playable, so the whole tree is searched.
    "next in the tree, with nothing to play": () =>
      neighbourInFolder(tree, 0, last, () => false, { recursive: true, loop: true }),
    "next in a shuffle": (round: number) =>
      neighbourInList(tree, 0, links[(round * 1543) % LINKS]!, accept, shuffle, { loop: true }),
    "a new shuffle": (round: number) => buildShuffledQueue(tree, 0, last, accept, "shuffle", round),
  };
  const times = new Map(Object.keys(actions).map((name) => [name, [] as number[]]));
  for (let round = 0; round < ROUNDS; round++) {
    // All actions take turns within a round, so a slow moment of the machine doesn't fall on the
    // samples of one action only.
    for (const [name, action] of Object.entries(actions)) {
      const begin = performance.now();
      action(round);
      times.get(name)!.push(performance.now() - begin);
    }
  }
  return [...times].map(([name, all]) => ({ name: `50,000 bookmarks: ${name}`, value: median(all), unit: "ms" }));
}
