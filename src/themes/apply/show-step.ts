/** Shows the progress of a change of the look in an overlay, for the first theme and for later changes. */
import { lang } from "../../core/texts/index.ts";
import type { LookStep } from "./look.ts";

/** The range of the progress bar while the look is saved, in percent */
const SAVING = { from: 82, to: 92 };

/** `updateProgress` receives a text and the position of the bar at the start of the step. */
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
