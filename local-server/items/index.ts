/** What others may use of `local-server/items/`. */
export { dropHarmfulIcons, iconProcedures } from "./icons.ts";
export { itemProcedures } from "./items.ts";
export { editItem, findItem, insertItem, requireItem } from "./tree.ts";
export { treeBytes } from "./tree-bytes.ts";
