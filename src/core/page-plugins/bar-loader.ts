/** The striped bar over something that is busy, and the loader that suits whatever element it is asked for. */
import "./bar-loader.css";
import { plugin, q } from "../q/index.ts";

/** A loader that runs until it is stopped. */
export interface Loader {
  stop(): void;
}

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Draws stripes over the first element; does nothing for one that isn't in the page. */
    barLoader(options?: { opacity?: number }): Loader | undefined;
    /** Shows that the first element is busy: as buttons do, by its own loader if it is one, by stripes otherwise. */
    barbershopLoader(): Loader;
  }
}

/** One stripe and the gap after it. */
const STRIPE_WIDTH = 10;

/** Adds the loaders to chains. */
export function installBarLoader(): void {
  plugin("barLoader", function ({ opacity } = {}) {
    const [element] = this.get();
    if (!element?.isConnected) return undefined;
    const holder = q("<div class='loadingBarInnerHolder' aria-hidden='true'></div>").appendTo(element);
    if (opacity !== undefined) holder.css("opacity", opacity);
    // Two more than fit: stripes lean, and move by one.
    const count = element.offsetWidth / STRIPE_WIDTH + 2;
    for (let index = 0; index < count; index++) holder.append("<i></i>");
    element.classList.add("barLoading");
    return {
      stop() {
        if (!element.isConnected) return;
        holder.remove();
        element.classList.remove("barLoading");
      },
    };
  });

  plugin("barbershopLoader", function () {
    const element = this.become(0);
    if (element.is("button, input, .button")) {
      element.buttonLoading();
      return { stop: () => void element.buttonStopLoading() };
    }
    return (!element.hasClass("loader") && element.barLoader()) || { stop() {} };
  });
}
