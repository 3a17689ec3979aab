/**
 * Shows the picture of an account or a public collection on an element, instead of its default drawing. If several
 * pictures were requested, the last one is shown, no matter which loads first.
 */
import "./avatar-preview.css";
import { AVATAR_PATH } from "../../../shared/protocol/index.ts";
import { serverAddress } from "../addresses/index.ts";

interface AvatarLoad {
  url: string;
  /** Whether the picture is shown. */
  promise: Promise<boolean>;
  /** Cancels loading and leaves the element as it is. */
  cancel(): void;
  /** A selected picture is being uploaded. Other pictures for this element have to wait. */
  isHeld: boolean;
}

interface LoadOptions {
  isHeld?: boolean;
  /** Shows the previous picture until this one has loaded. */
  keepsLast?: boolean;
}

const loads = new WeakMap<HTMLElement, AvatarLoad>();

/** In milliseconds. Pictures that take longer are given up. */
const TIMEOUT = 30_000;
const SHOWN = "has-picture";

/** The address of a picture, or "" if there is none. A bare name refers to the pictures of accounts. */
export function resolveAvatarUrl(picture: unknown, baseUrl: string = serverAddress): string {
  if (typeof picture !== "string" || !picture) return "";
  if (/^(?:\/|[a-z][a-z\d+.-]*:)/i.test(picture)) return picture;
  return baseUrl.replace(/\/$/, "") + AVATAR_PATH + encodeURIComponent(picture);
}

/** Shows a picture on an element. Resolves with whether it could be loaded. */
export function loadAvatarPreview(
  element: HTMLElement | null | undefined,
  picture: unknown,
  baseUrl?: string,
): Promise<boolean> {
  if (!element) return Promise.resolve(false);
  const url = resolveAvatarUrl(picture, baseUrl);
  const current = loads.get(element);
  return current && (current.isHeld || current.url === url) ? current.promise : load(element, url);
}

/**
 * Returns a function that shows another picture on an element. Without an argument, it shows the original picture
 * again. A picture that only exists in this page, such as a chosen file, stays until the function is called again.
 */
export function createAvatarPreviewSetter(
  element: HTMLElement,
  picture: string,
  baseUrl?: string,
): (other?: string) => Promise<boolean> {
  return (other = picture) => {
    const url = resolveAvatarUrl(other, baseUrl);
    return load(element, url, { isHeld: url.startsWith("blob:"), keepsLast: true });
  };
}

function load(element: HTMLElement, url: string, { isHeld = false, keepsLast = false }: LoadOptions = {}) {
  loads.get(element)?.cancel();
  let resolve = (_isShown: boolean) => {};
  const promise = new Promise<boolean>((end) => {
    resolve = end;
  });
  const image = new Image();
  const ended = new AbortController();
  const isOver = () => ended.signal.aborted;
  const show = (isLoaded: boolean) => {
    element.classList.toggle(SHOWN, isLoaded);
    element.style.background = isLoaded ? `center / cover no-repeat url(${JSON.stringify(url)})` : "";
  };
  const finish = (isLoaded: boolean) => {
    if (isOver()) return;
    ended.abort();
    clearTimeout(timer);
    element.ariaBusy = null;
    show(isLoaded);
    resolve(isLoaded);
  };
  const timer = setTimeout(() => {
    console.warn("A picture took too long:", url);
    finish(false);
  }, TIMEOUT);
  const cancel = () => {
    ended.abort();
    clearTimeout(timer);
    resolve(false);
  };
  loads.set(element, { url, promise, cancel, isHeld });
  if (!keepsLast) show(false);
  if (!url) {
    finish(false);
    return promise;
  }
  element.ariaBusy = "true";
  image.src = url;
  image.decode().then(
    () => finish(image.naturalWidth > 0),
    () => finish(false),
  );
  return promise;
}
