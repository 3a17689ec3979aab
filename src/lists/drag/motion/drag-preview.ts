/**
 * Moves the preview of a drag: from the row's place to the pointer, then with the pointer, and finally to the new
 * place.
 */

/** The duration of the first and the last movement, in milliseconds */
const PICK_UP_TIME = 180;
const LANDING_TIME = 220;
const LANDING_EASING = "cubic-bezier(0.2, 0.8, 0.2, 1)";
/** The shadow is fainter than the preview. */
const SHADOW_OPACITY = 0.5;
/** The room that the preview needs to the right and below, including its distance to the pointer and its shadow */
const ROOM = { right: 52, bottom: 32 };

type Place = Pick<DOMRectReadOnly, "left" | "top" | "width" | "height">;

/** The preview in each window that is still moving to its new place. The next drag ends this. */
const landings = new WeakMap<Window, DragPreviewMotion>();

/**
 * Fixes the size of the preview and clips its content, so that its shape can change without wrapping the text again.
 * The text is laid out for `expandedWidth`, which the preview may take later.
 */
export function prepareDragPreviewSurface(
  element: HTMLElement,
  { expandedWidth = 0 }: { expandedWidth?: number } = {},
): void {
  const style = getComputedStyle(element);
  const sum = (...lengths: string[]) => lengths.reduce((total, length) => total + (Number.parseFloat(length) || 0), 0);
  const borders = {
    width: sum(style.borderLeftWidth, style.borderRightWidth),
    height: sum(style.borderTopWidth, style.borderBottomWidth),
  };
  const isBorderBox = style.boxSizing === "border-box";
  const width = sum(style.width) + (isBorderBox ? 0 : sum(style.paddingLeft, style.paddingRight) + borders.width);
  const height = sum(style.height) + (isBorderBox ? 0 : sum(style.paddingTop, style.paddingBottom) + borders.height);
  const usedWidth = Number.isFinite(expandedWidth) && expandedWidth > 0 ? expandedWidth : width;

  const inner = document.createElement("div");
  Object.assign(inner.style, {
    boxSizing: "border-box",
    width: `${usedWidth - borders.width}px`,
    height: `${height - borders.height}px`,
    padding: style.padding,
  });
  inner.append(...element.childNodes);
  const clip = document.createElement("div");
  clip.className = "drag-preview-clip";
  clip.append(inner);
  element.append(clip);
  Object.assign(element.style, { boxSizing: "border-box", width: `${width}px`, height: `${height}px` });
  if (usedWidth !== width) element.dataset["dragPreviewExpandedWidth"] = `${usedWidth}px`;
  element.classList.add("drag-preview-surface");
}

export class DragPreviewMotion {
  readonly #element: HTMLElement;
  readonly #source: Place;
  readonly #isReduced: () => boolean;
  readonly #view: Window;
  readonly #savedOpacity: string;
  readonly #shadow: FloatingDragSurface | undefined;
  readonly #started = performance.now();
  #frame = 0;
  /** The offset between the pointer and the row's corner when the drag started */
  #offset: { x: number; y: number } | undefined;
  #pointer = { x: 0, y: 0 };
  #landing: Animation | undefined;
  #onDone: (() => void) | undefined;
  #isFinished = false;
  #isDisposed = false;

  constructor(element: HTMLElement, source: Place, isReduced: () => boolean) {
    this.#element = element;
    this.#source = source;
    this.#isReduced = isReduced;
    this.#view = element.ownerDocument.defaultView!;
    landings.get(this.#view)?.dispose();
    this.#savedOpacity = element.style.opacity;
    Object.assign(element.style, { opacity: "0", translate: translation(source.left, source.top) });
    if (element.id === "hover_marker_display") this.#shadow = new FloatingDragSurface(element);
  }

  /** Moves the preview to this position in the window. */
  move(x: number, y: number): void {
    if (this.#isFinished) return;
    this.#offset ??= { x: this.#source.left - x, y: this.#source.top - y };
    this.#pointer = { x, y };
    this.#draw();
  }

  /**
   * Moves the preview to its new place. Without one, or with reduced motion, it disappears immediately. `onDone` is
   * called in any case.
   */
  finish(target: Place | null | undefined, onDone?: () => void): void {
    if (this.#isFinished) return;
    this.#isFinished = true;
    this.#onDone = onDone;
    this.#view.cancelAnimationFrame(this.#frame);
    const element = this.#element;
    if (!target?.width || !target.height || this.#isReduced() || !element.isConnected) {
      this.dispose();
      return;
    }
    const end: Keyframe = {
      translate: translation(target.left, target.top),
      width: `${target.width}px`,
      height: `${target.height}px`,
      // The preview is only tilted and offset while it is being dragged.
      transform: "none",
      opacity: 0,
    };
    const options: KeyframeAnimationOptions = { duration: LANDING_TIME, easing: LANDING_EASING, fill: "both" };
    this.#landing = element.animate([end], options);
    this.#shadow?.finish(end, options);
    landings.set(this.#view, this);
    for (const type of ["finish", "cancel"]) this.#landing.addEventListener(type, () => this.dispose());
  }

  /** Ends all animations. */
  dispose(): void {
    if (this.#isDisposed) return;
    this.#isDisposed = this.#isFinished = true;
    this.#view.cancelAnimationFrame(this.#frame);
    this.#landing?.cancel();
    if (landings.get(this.#view) === this) landings.delete(this.#view);
    this.#shadow?.dispose();
    this.#onDone?.();
    this.#element.style.opacity = this.#savedOpacity;
  }

  #draw(): void {
    const share = this.#isReduced() ? 1 : Math.min(1, (performance.now() - this.#started) / PICK_UP_TIME);
    const rest = (1 - share) ** 3;
    const { x, y } = this.#pointer;
    const place = translationInView(x + this.#offset!.x * rest, y + this.#offset!.y * rest);
    Object.assign(this.#element.style, { opacity: String(1 - rest), translate: place });
    if (share === 1 || this.#frame) return;
    this.#frame = this.#view.requestAnimationFrame(() => {
      this.#frame = 0;
      if (!this.#isFinished) this.#draw();
    });
  }
}

/** Positions an element. Changing `left` instead would cause a layout for each movement. */
function translation(left: number, top: number): string {
  return `${left}px ${top}px`;
}

/**
 * The same, but keeps the element inside the window. CSS calculates this, because reading the size would cause a
 * layout.
 */
function translationInView(left: number, top: number): string {
  const { bottom, right } = ROOM;
  return `min(${left}px, 100vw - 100% - ${right}px) min(${top}px, 100vh - 100% - ${bottom}px)`;
}

/** The shadow of the preview is a separate element, because the preview may be clipped to any shape. */
export class FloatingDragSurface {
  readonly #host: HTMLElement;
  readonly #mirror = document.createElement("div");
  readonly #observer = new MutationObserver(() => this.sync());
  #flight: Animation | undefined;

  constructor(host: HTMLElement) {
    this.#host = host;
    this.#mirror.ariaHidden = "true";
    this.sync();
    host.before(this.#mirror);
    this.#observer.observe(host, { attributeFilter: ["style", "class"] });
  }

  /** Copies the position and appearance of the preview. */
  sync(): void {
    const { className, style } = this.#host;
    const { borderRadius, boxSizing, height, opacity, transform, translate, width } = style;
    this.#mirror.className = `floating-drag-surface ${className}`;
    Object.assign(this.#mirror.style, { borderRadius, boxSizing, height, transform, translate, width });
    this.#mirror.style.opacity = String(SHADOW_OPACITY * Number(opacity || 1));
  }

  /** Moves together with the preview. */
  finish(end: Keyframe, options: KeyframeAnimationOptions): void {
    this.#observer.disconnect();
    this.sync();
    this.#flight = this.#mirror.animate([end], options);
  }

  dispose(): void {
    this.#observer.disconnect();
    this.#flight?.cancel();
    this.#mirror.remove();
  }
}
