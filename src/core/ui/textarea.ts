/** `textarea`, which keeps a text area as high as its text */
import "./textarea.css";
import { plugin } from "../q/index.ts";

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Makes the fields grow and shrink with their content. */
    textarea(): this;
  }
}

/** Adds `textarea` to chains. */
export function installTextarea(): void {
  plugin("textarea", function () {
    return this.addClass("growingText");
  });
}
