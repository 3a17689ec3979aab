/** The orders in which a folder can be sorted. These functions only arrange the records and don't change them. */
import { LINK, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { orderBySimilarity } from "./similarity-order.ts";

export type SortMode = "title" | "url" | "tags" | "keywords" | "created" | "type" | "algo";

type Compare = (one: StackRecord, other: StackRecord) => number;

/** Sorts after every other text, so that items without tags or keywords come after those that have some. */
const LAST = "\uFFFF";
const LONG_AGO = "1970-01-01 00:00:00";

const { compare: compareTexts } = new Intl.Collator();

const byText =
  (text: (record: StackRecord) => string): Compare =>
  (one, other) =>
    compareTexts(text(one), text(other));

const comparisons: Record<Exclude<SortMode, "algo">, Compare> = {
  title: byText(({ nickname }) => nickname),
  url: byText(({ value }) => value),
  tags: byText(({ tags }) => tags || LAST),
  keywords: byText(({ wordcloud }) => wordcloud || LAST),
  created: (one, other) => timeOf(one) - timeOf(other),
  type: (one, other) => Number(isLink(other)) - Number(isLink(one)),
};

/** Folders and documents don't have these properties. They come after the links in both directions. */
const OF_LINKS: ReadonlySet<SortMode> = new Set(["url", "tags", "keywords"]);

/**
 * Returns a folder's items in the order of a mode. `items` have to be in ascending order of their ids. Equal items keep
 * that order.
 */
export function sortItems(
  items: readonly StackRecord[],
  mode: SortMode,
  isDescending: boolean,
  tree: StackMap,
): StackRecord[] {
  if (mode === "algo") {
    const similar = orderBySimilarity(items, tree);
    return isDescending ? similar : similar.reverse();
  }
  const ascending = comparisons[mode];
  const compare: Compare = isDescending ? (one, other) => ascending(other, one) : ascending;
  if (OF_LINKS.has(mode)) {
    return [...items.filter(isLink).sort(compare), ...items.filter((record) => !isLink(record))];
  }
  // Items of the same type keep their current order.
  const start = mode === "type" ? items.toSorted((one, other) => one.order_id - other.order_id) : items;
  return start.toSorted(compare);
}

function isLink({ is_url }: StackRecord): boolean {
  return is_url === LINK;
}

function timeOf({ created }: StackRecord): number {
  return Date.parse(`${(created || LONG_AGO).replace(" ", "T")}Z`);
}
