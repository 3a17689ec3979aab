/** The editor for the text of a document */
export { ContinuousEditor } from "./continuous-editor.ts";
export * from "./editor-types.ts";
