export { ContinuousEditor } from "./continuous-editor.ts";
export { documentBlocksToText, type WritableBlock } from "./document-text.ts";
export * from "./editor-types.ts";
export { elementPlainText } from "./html-blocks.ts";
