/** Watches whether a row is held outside of all lists, where letting go removes its item, and has the drag partner show that. */
import { account } from "../../server/state/index.ts";
import { panelAt } from "../panels/panels.ts";
import type { DragPartner } from "./drag-partner.ts";
import { DragOutSampler } from "./motion/drag-out-sampler.ts";

/** Milliseconds. */
const PERIOD = 100;

export class RemovalWatch {
  readonly #marker: HTMLElement;
  readonly #partner: DragPartner | undefined;
  readonly #isThere: () => boolean;
  readonly #sampler = new DragOutSampler();
  readonly #icon: string;
  readonly #label: string;
  #isInWindow = true;
  #timer: ReturnType<typeof setInterval> | undefined;

  /** The row has just been picked up. `isThere`: its item can be removed. */
  constructor(row: HTMLElement, marker: HTMLElement, partner: DragPartner | undefined, isThere: () => boolean) {
    this.#marker = marker;
    this.#partner = partner;
    this.#isThere = isThere;
    const icon = row.querySelector(".icon");
    this.#icon = icon ? getComputedStyle(icon).backgroundImage : "none";
    this.#label = row.querySelector(".menuItemTitle")?.textContent ?? "";
    // What began on the partner is the partner's to remove.
    const isOurs = partner?.removalPreviewEnabled && !partner.pointerOverPartner;
    if (isOurs) this.#timer = setInterval(() => this.refresh(), PERIOD);
  }

  stop(): void {
    clearInterval(this.#timer);
  }

  /** The pointer has moved. */
  record({ clientX, clientY }: MouseEvent): void {
    this.#isInWindow = true;
    this.#sampler.trackPointer(clientX, clientY, performance.now(), innerWidth, innerHeight);
    if (this.#sampler.isRecovering) this.refresh();
  }

  /** The pointer has left the window. */
  leaveWindow(): void {
    this.#isInWindow = false;
    this.#sampler.disarm();
    this.refresh();
  }

  /** Looks again, and has the partner show it. An event tells which keys are held. */
  refresh(event?: MouseEvent | KeyboardEvent): void {
    if (!this.#partner?.updateDropPreview) return;
    const outside = this.#isOutside();
    const armed = this.#sampler.sample(outside, performance.now());
    this.#partner.updateDropPreview(event, {
      managerRemoval: { outside, armed, icon: this.#icon, label: this.#label },
    });
  }

  /** Whether letting go at this place removes the item. */
  takes(release: MouseEvent): boolean {
    const wasArmed = this.#sampler.armed(performance.now()) && release.button === 0;
    this.record(release);
    return wasArmed && this.#sampler.sample(this.#isOutside(), performance.now());
  }

  #isOutside(): boolean {
    const marker = this.#marker;
    const partner = this.#partner;
    const { last } = this.#sampler;
    if (!this.#isThere() || !this.#isInWindow || !last || !document.hasFocus() || document.hidden) return false;
    if (account.topMenuOpen || account.settingsOpen || !partner?.removalPreviewEnabled) return false;
    if (partner.pointerOverPartner || partner.isDragOverSidebar || partner.dragFromPartner) return false;
    if (!marker.classList.contains("hidden") || marker.classList.contains("invalid")) return false;
    return !panelAt(last.x, last.y);
  }
}
