/** Choosing a look in the settings while the page behind them stays visible */
export { bindAppearancePreview } from "./appearance-preview.ts";
