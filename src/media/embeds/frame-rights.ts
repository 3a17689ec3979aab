/** The permissions of other providers' frames in our pages */
import type { FrameRights } from "../types/index.ts";

/** Frames work like separate pages, but can't navigate ours. */
const SANDBOX = [
  "allow-scripts",
  "allow-same-origin",
  "allow-forms",
  "allow-popups",
  "allow-popups-to-escape-sandbox",
  "allow-storage-access-by-user-activation",
];
const ALLOW = ["autoplay", "fullscreen", "encrypted-media", "picture-in-picture"];

/**
 * Call this before a frame is added to a document. The lists contain additional permissions that its provider needs.
 */
export function limitFrame(frame: HTMLIFrameElement, { allow = [], sandbox = [] }: FrameRights = {}): void {
  frame.setAttribute("sandbox", [...SANDBOX, ...sandbox].join(" "));
  frame.allow = [...ALLOW, ...allow].join("; ");
}

/** A document that tells which features it can delegate to its frames */
type PolicyDocument = Document & { featurePolicy?: { features(): readonly string[] } };

const MEDIA_SESSION = "mediasession";

/** Allows the player in a frame to handle the system's media keys, if the browser requires permission for that. */
export function allowIframeFeature(element: HTMLElement): void {
  const { featurePolicy } = element.ownerDocument as PolicyDocument;
  if (!(element instanceof HTMLIFrameElement) || !featurePolicy?.features().includes(MEDIA_SESSION)) return;
  element.allow = [element.allow, MEDIA_SESSION].filter(Boolean).join("; ");
}
