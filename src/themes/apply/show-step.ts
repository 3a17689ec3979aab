/** Says in an overlay how far a change of the look is: of the first theme, and of those that people choose later. */
import { lang } from "../../core/texts/index.ts";
import type { LookStep } from "./look.ts";

/** Where the bar stands while the look is saved, in percent. */
const SAVING = { from: 82, to: 92 };

/** `updateProgress` takes a text and the place of the bar when the step begins. */
export function showStep(step: LookStep, updateProgress: (label: string, percent: number) => void): void {
  if (step.name === "assets") updateProgress(lang("[[Preparing theme assets... =thm275]]"), 52);
  else if (step.name === "display") updateProgress(lang("[[Applying your look... =thfapp]]"), 68);
  else if (step.name === "desktop") updateProgress(lang("[[Applying desktop appearance... =thm277]]"), 76);
  else if (step.name === "saving") {
    const share = step.total ? step.completed / step.total : 0;
    updateProgress(
      lang("[[Saving your look... =thfsav]]"),
      SAVING.from + Math.floor((SAVING.to - SAVING.from) * share),
    );
  }
}
