/**
 * Watches whether a row is held outside of all lists, where releasing it removes its item, and has the drag partner
 * show this.
 */
import { account } from "../../server/state/index.ts";
import { panelAt } from "../panels/panels.ts";
import type { DragPartner } from "./drag-partner.ts";
import { DragOutSampler } from "./motion/drag-out-sampler.ts";

/** In milliseconds */
const PERIOD = 100;

export class RemovalWatch {
  readonly #marker: HTMLElement;
  readonly #partner: DragPartner | undefined;
  readonly #isRemovable: () => boolean;
  readonly #sampler = new DragOutSampler();
  readonly #icon: string;
  readonly #label: string;
  #isInWindow = true;
  #timer: ReturnType<typeof setInterval> | undefined;

  /** Call this right after the row was picked up. `isRemovable` returns whether its item can still be removed. */
  constructor(row: HTMLElement, marker: HTMLElement, partner: DragPartner | undefined, isRemovable: () => boolean) {
    this.#marker = marker;
    this.#partner = partner;
    this.#isRemovable = isRemovable;
    const icon = row.querySelector(".icon");
    this.#icon = icon ? getComputedStyle(icon).backgroundImage : "none";
    this.#label = row.querySelector(".menuItemTitle")?.textContent ?? "";
    // If the drag started on the partner, the partner handles the removal.
    const isOurs = partner?.removalPreviewEnabled && !partner.pointerOverPartner;
    if (isOurs) this.#timer = setInterval(() => this.refresh(), PERIOD);
  }

  stop(): void {
    clearInterval(this.#timer);
  }

  /** Call this when the pointer has moved. */
  record({ clientX, clientY }: MouseEvent): void {
    this.#isInWindow = true;
    this.#sampler.trackPointer(clientX, clientY, performance.now(), innerWidth, innerHeight);
    if (this.#sampler.isRecovering) this.refresh();
  }

  /** Call this when the pointer has left the window. */
  leaveWindow(): void {
    this.#isInWindow = false;
    this.#sampler.disarm();
    this.refresh();
  }

  /** Checks again, and updates the partner. An event contains the current modifier keys. */
  refresh(event?: MouseEvent | KeyboardEvent): void {
    if (!this.#partner?.updateDropPreview) return;
    const outside = this.#isOutside();
    const armed = this.#sampler.sample(outside, performance.now());
    this.#partner.updateDropPreview(event, {
      managerRemoval: { outside, armed, icon: this.#icon, label: this.#label },
    });
  }

  /** Whether releasing the row here removes its item */
  takes(release: MouseEvent): boolean {
    const wasArmed = this.#sampler.armed(performance.now()) && release.button === 0;
    this.record(release);
    return wasArmed && this.#sampler.sample(this.#isOutside(), performance.now());
  }

  #isOutside(): boolean {
    const marker = this.#marker;
    const partner = this.#partner;
    const { last } = this.#sampler;
    if (!this.#isRemovable() || !this.#isInWindow || !last || !document.hasFocus() || document.hidden) return false;
    if (account.topMenuOpen || account.settingsOpen || !partner?.removalPreviewEnabled) return false;
    if (partner.pointerOverPartner || partner.isDragOverSidebar || partner.dragFromPartner) return false;
    if (!marker.classList.contains("hidden") || marker.classList.contains("invalid")) return false;
    return !panelAt(last.x, last.y);
  }
}
