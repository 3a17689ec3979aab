/** Choosing a look in the settings while the page behind them stays visible */
export {
  type AppearancePreviewBinding,
  type AppearancePreviewOptions,
  bindAppearancePreview,
} from "./appearance-preview.ts";
