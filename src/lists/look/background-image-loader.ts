/**
 * Loads the picture behind the page without a blank moment: a small version shows first, and the full one fades in when
 * it has loaded. A picture that is no longer needed when it arrives is ignored.
 */

export interface BackgroundImage {
  /** The addresses of the picture and of a small version */
  full: string;
  thumb?: string;
}

export interface BackgroundImageLoaderOptions {
  background: HTMLElement;
  /** The layer for the small version */
  preview: HTMLElement;
  /** Whether the page still needs a picture */
  isCurrent(image: BackgroundImage): boolean;
}

/** Called with whether the full picture is on screen, and again with `false` when the picture is removed */
export type BackgroundDone = (isShown: boolean) => void;

export interface BackgroundImageLoader {
  set(image: BackgroundImage, done?: BackgroundDone): void;
  clear(): void;
}

interface BackgroundImageRequest {
  readonly item: BackgroundImage;
  status: "loading" | "loaded" | "failed";
  readonly callbacks: BackgroundDone[];
  /** Aborts requests that are still running. */
  readonly ended: AbortController;
}

/** In milliseconds */
const TIMEOUT = 30_000;
const RETRY_WAIT = 1000;

export function createBackgroundImageLoader({
  background,
  isCurrent,
  preview,
}: BackgroundImageLoaderOptions): BackgroundImageLoader {
  let current: BackgroundImageRequest | undefined;

  const put = (layer: HTMLElement, address: string) => {
    layer.style.backgroundImage = `url(${JSON.stringify(address)})`;
  };
  const notify = ({ callbacks }: BackgroundImageRequest, isShown: boolean) => {
    for (const callback of [...callbacks]) callback(isShown);
  };
  const showFull = ({ full }: BackgroundImage) => {
    put(background, full);
    background.classList.add("show");
    preview.classList.remove("show");
  };

  function clear(): void {
    const request = current;
    current = undefined;
    request?.ended.abort();
    for (const layer of [background, preview]) {
      layer.classList.remove("show");
      layer.style.backgroundImage = "";
    }
    if (request) notify(request, false);
  }

  function isWanted(request: BackgroundImageRequest): boolean {
    if (request !== current) return false;
    if (isCurrent(request.item)) return true;
    clear();
    return false;
  }

  /** Loads a picture into the browser's cache. `then` isn't called if the request was aborted. */
  function load(request: BackgroundImageRequest, address: string, then: (isLoaded: boolean) => void): void {
    const image = new Image();
    const settled = new AbortController();
    const signal = AbortSignal.any([settled.signal, request.ended.signal]);
    const settle = (isLoaded: boolean) => {
      if (signal.aborted) return;
      settled.abort();
      if (isWanted(request)) then(isLoaded);
    };
    const timer = setTimeout(() => settle(false), TIMEOUT);
    signal.addEventListener("abort", () => clearTimeout(timer));
    image.addEventListener("load", () => settle(image.naturalWidth > 0), { signal });
    image.addEventListener("error", () => settle(false), { signal });
    image.src = address;
    if (image.complete) settle(image.naturalWidth > 0);
  }

  function loadFull(request: BackgroundImageRequest, isRetry = false): void {
    const { ended, item } = request;
    load(request, item.full, (isLoaded) => {
      if (!isLoaded && !isRetry) {
        console.warn("The background picture could not be loaded. It will be requested again.");
        const timer = setTimeout(() => isWanted(request) && loadFull(request, true), RETRY_WAIT);
        ended.signal.addEventListener("abort", () => clearTimeout(timer));
        return;
      }
      request.status = isLoaded ? "loaded" : "failed";
      ended.abort();
      if (isLoaded) showFull(item);
      else console.error("The background picture could not be loaded.");
      notify(request, isLoaded);
    });
  }

  return {
    clear,
    set(item, done) {
      if (current && current.item.full === item.full && current.status !== "failed" && isCurrent(item)) {
        if (current.status === "loaded") {
          showFull(item);
          done?.(true);
        } else if (done) current.callbacks.push(done);
        return;
      }
      clear();
      const callbacks = done ? [done] : [];
      const request: BackgroundImageRequest = {
        item,
        status: "loading",
        callbacks,
        ended: new AbortController(),
      };
      current = request;
      if (item.thumb) {
        put(preview, item.thumb);
        load(request, item.thumb, (isLoaded) => {
          if (isLoaded && request.status === "loading") preview.classList.add("show");
        });
      }
      loadFull(request);
    },
  };
}
