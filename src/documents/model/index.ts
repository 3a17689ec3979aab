/** Documents without the page or the server: their sections, the stored rows, merging, and the save queue */
export * from "./bookmark-seal.ts";
export * from "./document-autosave.ts";
export * from "./document-blocks.ts";
export { withoutChangesIn } from "./document-lines.ts";
export * from "./document-rows.ts";
export * from "./document-snapshot.ts";
export * from "./document-value.ts";
export * from "./refusals.ts";
export * from "./section-changes.ts";
