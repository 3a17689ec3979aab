/** `dovenix-onboarding-progress`, which shows the progress of the onboarding */
import { lang } from "../../core/texts/index.ts";
import { fill, makeElement } from "../../core/ui/index.ts";
import styles from "./progress.css?inline";

const NAME = "dovenix-onboarding-progress";
const ATTRIBUTES = ["current-step", "total-steps"] as const;

/** Registered on first use, because importing a module must have no side effects. */
function define(): void {
  if (customElements.get(NAME)) return;
  class OnboardingProgress extends HTMLElement {
    static readonly observedAttributes = ATTRIBUTES;

    connectedCallback(): void {
      this.#render();
    }

    attributeChangedCallback(): void {
      if (this.isConnected) this.#render();
    }

    #read(attribute: (typeof ATTRIBUTES)[number]): number {
      return Math.max(1, Number.parseInt(this.getAttribute(attribute) ?? "", 10) || 1);
    }

    #render(): void {
      const total = this.#read("total-steps");
      const current = Math.min(this.#read("current-step"), total);
      const bar = makeElement("div");
      for (let step = 1; step <= total; step++) {
        const segment = makeElement("span", "segment");
        segment.classList.toggle("complete", step < current);
        segment.classList.toggle("current", step === current);
        bar.append(segment);
      }
      const place = makeElement("span", "", fill(lang("[[Step {current} of {total} =obprst]]"), { current, total }));
      place.id = "step";
      bar.role = "progressbar";
      Object.assign(bar, { ariaValueMin: "1", ariaValueMax: String(total), ariaValueNow: String(current) });
      bar.setAttribute("aria-describedby", place.id);
      const left = makeElement("span", "", fill(lang("[[{count} to go =obprtg]]"), { count: total - current }));
      left.hidden = current === total;
      const labels = makeElement("p");
      labels.append(place, left);
      const root = this.shadowRoot ?? this.attachShadow({ mode: "open" });
      root.replaceChildren(makeElement("style", "", styles), bar, labels);
    }
  }
  customElements.define(NAME, OnboardingProgress);
}

/** Creates a bar with a segment for each step. */
export function createOnboardingProgress({
  currentStep,
  totalSteps,
}: {
  currentStep: number;
  totalSteps: number;
}): HTMLElement {
  define();
  const progress = document.createElement(NAME);
  progress.setAttribute("current-step", String(currentStep));
  progress.setAttribute("total-steps", String(totalSteps));
  return progress;
}
