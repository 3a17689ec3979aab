/** The dialog that is shown before a screen */
export { type InterstitialAction, InterstitialDialog, type InterstitialDialogOptions } from "./interstitial-dialog.ts";
