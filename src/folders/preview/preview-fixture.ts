/** For tests: trees with a few links and folders */
import { LINK, type StackMap, type StackRecord } from "../../../shared/bookmarks/index.ts";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";

type Item = [id: number, parentId: number, nickname: string, more?: Partial<StackRecord>];

/** Links in this order, unless `is_url` specifies another kind. */
export function treeOf(...items: Item[]): StackMap {
  return makeStackMap(
    items.map(
      ([stack_id, parent_id, nickname, more], index) =>
        ({ stack_id, parent_id, nickname, is_url: LINK, order_id: index + 1, icon: "", ...more }) as StackRecord,
    ),
  );
}
