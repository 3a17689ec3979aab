/** What surrounds the editor of a document: its bar, icon, and full screen */
export { ContinuousDocumentView } from "./continuous-document-view.ts";
export { addFullscreen } from "./fullscreen.ts";
export { addIconControls } from "./icon-controls.ts";
