/**
 * `shake`, which shows that an element refuses something, and `collapseRemove`, which removes an element from its list
 */
import "./effects.css";
import { plugin, q } from "../q/index.ts";

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Shakes the elements. */
    shake(): void;
    /** Lets the elements collapse, then removes them. */
    collapseRemove(): void;
  }
}

const SHAKE_TIME = 1000;
const COLLAPSE_TIME = 600;
const COLLAPSED = {
  ...{ height: 0, maxHeight: 0, paddingTop: 0, paddingBottom: 0, marginTop: 0, marginBottom: 0 },
  // Rows have transparent borders, which would keep their space until the end.
  borderWidth: 0,
};

/** Adds the effects to chains. */
export function installEffects(): void {
  plugin("shake", function () {
    const elements = this.become();
    elements.addClass("shake");
    q.delay(SHAKE_TIME, () => elements.removeClass("shake"));
  });

  plugin("collapseRemove", function () {
    for (const entry of this.get()) {
      const element = q(entry);
      const height = entry.offsetHeight;
      // Makes the element unreachable by pointer, keyboard and screen readers.
      element.attr("inert", "").attr("aria-hidden", "true").removeClass("selected").unbind("click keydown focus blur");
      element.find(".captureFocus, .focus, .last-focus").removeClass("captureFocus focus focus-visible last-focus");
      element.css({ height, maxHeight: height, pointerEvents: "none" }).addClass("collapsing");
      q.delay(10, () => element.css(COLLAPSED));
      q.delay(COLLAPSE_TIME, () => element.remove());
    }
  });
}
