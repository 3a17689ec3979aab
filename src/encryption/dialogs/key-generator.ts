/**
 * `KeyGeneratorDialog` creates a key for users who don't want to invent one. They move a knob back and forth, and can
 * then view, copy or save the key before using it.
 */
import "./key-generator.css";
import { q } from "../../core/q/index.ts";
import { formatDate, lang, translateHtml } from "../../core/texts/index.ts";
import { copyTextWithTooltip, Dialog, fill, saveFile } from "../../core/ui/index.ts";
import { account } from "../../server/state/index.ts";
import { formatKey, KeySamples, SLIDER_START } from "./key-samples.ts";

/** The interval between two samples of the pointer, in milliseconds */
const POINTER_SAMPLE_INTERVAL_MS = 30;
/** How often the dialog checks whether it was removed from the page, in milliseconds */
const FAILSAFE_PERIOD = 2000;
/** How long a button confirms its action, in milliseconds */
const COPIED_TIME = 2000;

const MARKUP = `
  <h2>[[Make a key =encmkt]]</h2>
  <p class="keyGen-text">[[Move the knob back and forth. Your hand adds randomness that no computer has. =encmki]]</p>
  <div class="keyGen-slider-section">
    <input class="keyGen-slider captureFocus" type="range" min="0" max="1000" value="${SLIDER_START}" aria-label="[[Back and forth =encbaf]]" />
    <div class="keyGen-progress"><div class="keyGen-progress-bar"></div></div>
    <p class="keyGen-status" role="status">[[Nothing yet. Just begin. =encbeg]]</p>
  </div>
  <div class="keyGen-result" hidden>
    <p class="keyGen-key keyGen-key-masked" aria-hidden="true"></p>
    <textarea class="keyGen-key keyGen-key-textarea growingText captureFocus" readonly rows="2" autocomplete="off" spellcheck="false" aria-label="[[Your key =encyky]]" hidden></textarea>
    <div class="keyGen-actions">
      <button type="button" class="button plain keyGen-reveal-btn captureFocus">[[Show Key =d6a006]]</button>
      <button type="button" class="button plain keyGen-copy-btn captureFocus">[[Copy to Clipboard =d6a009]]</button>
      <button type="button" class="button plain keyGen-save-btn captureFocus">[[Save as File =encsaf]]</button>
    </div>
  </div>
  <div class="promptButtons">
    <button type="button" class="button keyGen-cancel-btn captureFocus">[[Cancel =b4995d]]</button>
    <button type="button" class="button primary keyGen-use-btn captureFocus" hidden>[[Use this key =encuse]]</button>
  </div>`;

/** The texts shown from these percentages on */
const STAGES = [
  [70, "[[Almost there, {percent}% =encst3]]"],
  [30, "[[Keep going, {percent}% =encst2]]"],
  [0, "[[That’s it, {percent}% =encst1]]"],
] as const;

interface KeyGeneratorOptions {
  /** Called with the key, including its dashes. */
  onSelect?(key: string): unknown;
  onCancel?(): unknown;
}

class KeyGenerator {
  #dialog: Dialog | undefined;
  #frame = document.createElement("section");
  #samples = new KeySamples();
  #collecting: AbortController | undefined;
  #isMaking = false;
  /** The last text that was shown, without its percentage */
  #stage = "";
  /** Including its dashes */
  #key = "";

  async open({ onCancel, onSelect }: KeyGeneratorOptions = {}): Promise<void> {
    this.close();
    this.#stage = "";
    this.#frame = document.createElement("section");
    this.#frame.innerHTML = translateHtml(MARKUP);
    const onClick = (name: string, action: (event: MouseEvent) => unknown) =>
      this.#part(`.keyGen-${name}`).addEventListener("click", (event) => void action(event));
    const dialog = new Dialog(this.#frame, { cross: false, onClose: () => this.#forget(), onDismiss: onCancel });
    const slider = this.#part<HTMLInputElement>(".keyGen-slider");
    slider.addEventListener("input", () => this.#move(slider.valueAsNumber));
    onClick("cancel-btn", () => dialog.dismiss());
    onClick("use-btn", () => {
      const key = this.#key;
      this.close();
      onSelect?.(key);
    });
    onClick("reveal-btn", () => this.#toggleKey());
    onClick("copy-btn", (event) => this.#copy(event));
    onClick("save-btn", () => this.#save());
    this.#part<HTMLTextAreaElement>(".keyGen-key-textarea").addEventListener("focus", ({ target }) =>
      (target as HTMLTextAreaElement).select(),
    );
    dialog.backdrop.id = "keyGenerator";
    dialog.backdrop.classList.add("open");
    dialog.firstFocus = slider;
    dialog.mainButton = null;
    this.#dialog = dialog;
    dialog.open();
    this.#collect();
  }

  /** Closes the dialog and discards the key, without calling anything. */
  close(): void {
    this.#dialog?.close();
  }

  #part<Part extends HTMLElement>(selector: string): Part {
    return this.#frame.querySelector<Part>(selector)!;
  }

  /** Collects pointer movements anywhere until there is a key. */
  #collect(): void {
    this.#collecting = new AbortController();
    const { signal } = this.#collecting;
    let lastTime = Number.NEGATIVE_INFINITY;
    const follow = (event: PointerEvent) => {
      const now = performance.now();
      if (now - lastTime < POINTER_SAMPLE_INTERVAL_MS) return;
      lastTime = now;
      this.#samples.addPointer(event, now);
    };
    document.addEventListener("pointermove", follow, { signal, passive: true });
    const check = setInterval(() => this.#frame.isConnected || this.close(), FAILSAFE_PERIOD);
    signal.addEventListener("abort", () => clearInterval(check));
  }

  #move(value: number): void {
    if (this.#key) return;
    const percent = Math.min(100, this.#samples.addSlider(value, performance.now()));
    const bar = this.#part(".keyGen-progress-bar");
    bar.style.width = `${percent}%`;
    const stage = STAGES.find(([from]) => percent >= from)![1];
    const status = this.#part(".keyGen-status");
    // Screen readers announce each stage, but not every percentage.
    status.ariaLive = stage === this.#stage ? "off" : "polite";
    status.textContent = fill(lang(stage), { percent });
    this.#stage = stage;
    if (percent === 100) void this.#make();
  }

  async #make(): Promise<void> {
    if (this.#isMaking) return;
    this.#isMaking = true;
    const dialog = this.#dialog;
    try {
      const key = formatKey(await this.#samples.makeKey());
      if (dialog === this.#dialog) this.#show(key);
    } catch (error) {
      // The next movement tries again.
      console.error("No key could be created.", error);
    } finally {
      this.#isMaking = false;
    }
  }

  #show(key: string): void {
    this.#key = key;
    this.#collecting?.abort();
    this.#part("h2").textContent = lang("[[Your key is ready =encrdy]]");
    this.#part(".keyGen-text").textContent = lang("[[Keep a copy somewhere safe. =enccpy]]");
    this.#part(".keyGen-key-masked").textContent = key.replace(/[^-]/g, "•").replaceAll("-", " ");
    this.#part<HTMLTextAreaElement>(".keyGen-key-textarea").value = key;
    this.#part(".keyGen-slider-section").hidden = true;
    this.#part(".keyGen-result").hidden = false;
    const use = this.#part(".keyGen-use-btn");
    use.hidden = false;
    this.#dialog!.mainButton = use;
    q(use).smartFocus();
  }

  #toggleKey(): void {
    const field = this.#part(".keyGen-key-textarea");
    field.hidden = !field.hidden;
    this.#part(".keyGen-key-masked").hidden = !field.hidden;
    this.#part(".keyGen-reveal-btn").textContent = lang(field.hidden ? "[[Show Key =d6a006]]" : "[[Hide Key =enchik]]");
  }

  async #copy(event: MouseEvent): Promise<void> {
    const button = this.#part(".keyGen-copy-btn");
    const say = (text: string) => {
      button.textContent = lang(text);
    };
    await copyTextWithTooltip(this.#key, event, {
      onCopied() {
        say("[[Copied =d6a30a]]");
        setTimeout(() => say("[[Copy to Clipboard =d6a009]]"), COPIED_TIME);
      },
    });
  }

  #save(): void {
    const email = account.email || lang("[[unknown =encunk]]");
    const date = formatDate(new Date(), { dateStyle: "long", timeStyle: "short" });
    const lines = [
      lang("[[Dovenix encryption key =encfhd]]"),
      `${lang("[[Account: =pvfn03]]")} ${email}`,
      `${lang("[[Created: =encfdt]]")} ${date}`,
      "",
      this.#key,
      "",
      lang("[[Only this key opens your bookmarks. Keep it where nobody else can find it. =encfa1]]"),
      lang("[[If you lose the key, you lose your bookmarks. Nobody can restore it, not even us. =enccst]]"),
      "",
    ];
    saveFile(`${lang("[[dovenix-key =encfnm]]")}.txt`, "application/octet-stream", lines.join("\n"));
  }

  #forget(): void {
    this.#collecting?.abort();
    this.#samples.forget();
    this.#samples = new KeySamples();
    this.#part<HTMLTextAreaElement>(".keyGen-key-textarea").value = "";
    this.#key = "";
    this.#dialog = undefined;
  }
}

/** The only instance of the page */
export const KeyGeneratorDialog = new KeyGenerator();
