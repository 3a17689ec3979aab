/** What others may use of `src/core/interstitial-dialog/`. */
export { type InterstitialAction, InterstitialDialog, type InterstitialDialogOptions } from "./interstitial-dialog.ts";
