/** The first question to a new account: who may read its bookmarks */
import "../../encryption/dialogs/choice-dialog.css";
import type { LoadAnswer } from "../../../shared/protocol/index.ts";
import { makeEntranceDialog } from "../../core/public-entrance-header/index.ts";
import { q } from "../../core/q/index.ts";
import { lang } from "../../core/texts/index.ts";
import { type Dialog, installButtonLoader, makeElement, makeGlyph } from "../../core/ui/index.ts";

export type SetupChoice = "standard" | "privacy" | "custom";

export interface SetupOptions {
  loadResponse: LoadAnswer;
  initialChoice: SetupChoice;
  /** Without encryption, no option promises that only the owner can read the bookmarks. */
  hasEncryption: boolean;
  /** Returns whether to continue. If not, the dialog stays open. */
  onContinue(choice: SetupChoice): Promise<boolean>;
}

interface Card {
  icon: string;
  name: string;
  text: string;
}

const CARDS: Record<SetupChoice, Card> = {
  standard: {
    icon: "M11.017 2.814a1 1 0 0 1 1.966 0l1.051 5.558a2 2 0 0 0 1.594 1.594l5.558 1.051a1 1 0 0 1 0 1.966l-5.558 1.051a2 2 0 0 0-1.594 1.594l-1.051 5.558a1 1 0 0 1-1.966 0l-1.051-5.558a2 2 0 0 0-1.594-1.594l-5.558-1.051a1 1 0 0 1 0-1.966l5.558-1.051a2 2 0 0 0 1.594-1.594zM20 2v4M22 4h-4M2 20a2 2 0 1 0 4 0a2 2 0 1 0-4 0",
    name: "[[You, with our help =obsest]]",
    text: "[[Our server fetches titles and icons, and can restore your account. =obsesh]]",
  },
  privacy: {
    icon: "M2.586 17.414A2 2 0 0 0 2 18.828V21a1 1 0 0 0 1 1h3a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h1a1 1 0 0 0 1-1v-1a1 1 0 0 1 1-1h.172a2 2 0 0 0 1.414-.586l.814-.814a6.5 6.5 0 1 0-4-4zM16.5 7.5h.01",
    name: "[[Only you =obsepr]]",
    text: "[[Everything is encrypted with your own key. Lose it, and your bookmarks are gone. =obseph]]",
  },
  custom: {
    icon: "M10 5H3M12 19H3M14 3v4M16 17v4M21 12h-9M21 19h-5M21 5h-7M8 10v4M8 12H3",
    name: "[[Let me choose =obsecu]]",
    text: "[[Two short questions. =obsech]]",
  },
};

export class SetupDialog {
  #choice: SetupChoice = "standard";
  #dialog: Dialog | undefined;
  #isSaving = false;
  #notifyClosed: (() => void) | undefined;
  readonly #closed = new Promise<void>((resolve) => {
    this.#notifyClosed = resolve;
  });

  async open({ hasEncryption, initialChoice, onContinue }: SetupOptions): Promise<void> {
    installButtonLoader();
    const sheet = makeElement("section");
    sheet.append(
      makeElement("h1", "entranceTitle", lang("[[Who may read your bookmarks? =obseti]]")),
      makeElement("p", "entranceText", lang("[[You can change this in the settings at any time. =obsetx]]")),
    );
    const next = makeElement("button", "button primary captureFocus", lang("[[Continue =d6a302]]"));
    next.type = "button";
    next.addEventListener("click", () => void this.#continue(next, onContinue));
    const cards = new Map<SetupChoice, HTMLElement>();
    const choose = (choice: SetupChoice) => {
      this.#choice = choice;
      for (const [name, card] of cards) {
        card.ariaPressed = String(name === choice);
        card.classList.toggle("selected", name === choice);
      }
    };
    for (const [name, { icon, name: title, text }] of Object.entries(CARDS) as [SetupChoice, Card][]) {
      if (name === "privacy" && !hasEncryption) continue;
      const card = makeElement("button", "choice-card captureFocus");
      card.type = "button";
      card.dataset["choice"] = name;
      const consequence = name === "custom" && !hasEncryption ? "[[One short question. =obseco]]" : text;
      card.append(makeGlyph(icon), makeElement("strong", "", lang(title)), makeElement("p", "", lang(consequence)));
      card.addEventListener("click", ({ detail }) => {
        // `detail` is 0 for the keyboard: pressing Enter on the selected card continues.
        if (detail === 0 && name === this.#choice) next.click();
        else if (!this.#isSaving) choose(name);
      });
      cards.set(name, card);
      sheet.append(card);
    }
    choose(cards.has(initialChoice) ? initialChoice : "standard");

    const actions = makeElement("div", "stepActions");
    actions.append(next);
    sheet.append(actions);
    const dialog = makeEntranceDialog(sheet, { onClose: () => this.#notifyClosed?.() });
    dialog.backdrop.id = "onboardingSetup";
    dialog.firstFocus = cards.get(this.#choice);
    this.#dialog = dialog;
    dialog.open();
  }

  waitForClose(): Promise<void> {
    return this.#closed;
  }

  close(): void {
    this.#dialog?.close();
  }

  async #continue(button: HTMLElement, onContinue: SetupOptions["onContinue"]): Promise<void> {
    if (this.#isSaving) return;
    this.#isSaving = true;
    q(button).buttonLoading();
    const isDone = await onContinue(this.#choice);
    q(button).buttonStopLoading();
    this.#isSaving = false;
    if (isDone) this.close();
  }
}
