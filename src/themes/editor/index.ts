/** What others may use of `src/themes/editor/`. */
export {
  type AppearancePreviewBinding,
  type AppearancePreviewOptions,
  bindAppearancePreview,
} from "./appearance-preview.ts";
