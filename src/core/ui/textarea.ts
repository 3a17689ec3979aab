/** `textarea`, which keeps a field for longer texts as tall as its text. */
import "./textarea.css";
import { plugin } from "../q/index.ts";

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Lets the fields grow and shrink with what stands in them. */
    textarea(): this;
  }
}

/** Adds `textarea` to chains. */
export function installTextarea(): void {
  plugin("textarea", function () {
    return this.addClass("growingText");
  });
}
