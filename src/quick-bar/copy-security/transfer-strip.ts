/** The strip in the menu for selected items that shows the progress of encrypting copies */
import { lang } from "../../core/texts/index.ts";
import { makeElement } from "../../core/ui/index.ts";
import type { CopyTransferState } from "./copy-transfer.ts";

export interface TransferStrip {
  element: HTMLElement;
  /** Shows the run or its final message; hides the strip if there is neither. */
  show(state: CopyTransferState): void;
}

export function makeTransferStrip(): TransferStrip {
  const element = makeElement("div", "multiSelectTransfer hidden");
  const text = makeElement("span", "multiSelectTransferText");
  const track = makeElement("div", "multiSelectTransferTrack");
  const bar = makeElement("div", "multiSelectTransferFill");
  track.role = "progressbar";
  track.ariaLabel = lang("[[Securing copied items... =d6a097]]");
  track.append(bar);
  element.append(text, track);
  return {
    element,
    show({ message, processedUnits, processing, totalUnits }) {
      const isShown = processing || processedUnits < totalUnits || message !== "";
      const percent = isShown && totalUnits ? Math.round((processedUnits / totalUnits) * 100) : 0;
      element.classList.toggle("hidden", !isShown);
      const progress = `${lang("[[Encrypting copies =qsenc1]]")} ${processedUnits}/${totalUnits}`;
      text.textContent = processing ? progress : message;
      track.ariaValueNow = String(percent);
      bar.style.width = `${percent}%`;
    },
  };
}
