/** The striped bar on a busy element, and the loader that fits any element */
import "./bar-loader.css";
import { plugin, q } from "../q/index.ts";

/** A loader that runs until it is stopped */
export interface Loader {
  stop(): void;
}

declare module "../q/index.ts" {
  interface QChain<Entry> {
    /** Draws stripes on the first element, if it is in the page. */
    barLoader(options?: { opacity?: number }): Loader | undefined;
    /** Shows that the first element is busy: buttons use their own loader, everything else gets stripes. */
    barbershopLoader(): Loader;
  }
}

/** A stripe and the gap after it */
const STRIPE_WIDTH = 10;

/** Adds the loaders to chains. */
export function installBarLoader(): void {
  plugin("barLoader", function ({ opacity } = {}) {
    const [element] = this.get();
    if (!element?.isConnected) return undefined;
    const holder = q("<div class='loadingBarInnerHolder' aria-hidden='true'></div>").appendTo(element);
    if (opacity !== undefined) holder.css("opacity", opacity);
    // Two more than fit, because the stripes are slanted and move by one.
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
