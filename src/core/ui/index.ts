/** What others may use of `src/core/ui/`. */
export { anchorTo } from "./anchor.ts";
export { installButtonLoader } from "./button-loader.ts";
export { closeButton } from "./close-button.ts";
export { copyTextWithTooltip } from "./copy-text.ts";
