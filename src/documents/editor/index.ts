export * from "./continuous-editor.ts";
export * from "./editor-types.ts";
