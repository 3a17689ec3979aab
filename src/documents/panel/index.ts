/** What others may use of `src/documents/panel/`. */
export { ContinuousDocumentView } from "./continuous-document-view.ts";
export { addFullscreen } from "./fullscreen.ts";
export { addIconControls } from "./icon-controls.ts";
