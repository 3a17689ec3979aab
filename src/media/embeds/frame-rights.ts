/** What the frames of other providers may do in our pages. */
import type { FrameRights } from "../types/index.ts";

/** They run as their own pages do, but never lead our page elsewhere. */
const SANDBOX = [
  "allow-scripts",
  "allow-same-origin",
  "allow-forms",
  "allow-popups",
  "allow-popups-to-escape-sandbox",
  "allow-storage-access-by-user-activation",
];
const ALLOW = ["autoplay", "fullscreen", "encrypted-media", "picture-in-picture"];

/** Called before a frame enters a document. `more` are words that its provider asks for. */
export function limitFrame(frame: HTMLIFrameElement, { allow = [], sandbox = [] }: FrameRights = {}): void {
  frame.setAttribute("sandbox", [...SANDBOX, ...sandbox].join(" "));
  frame.allow = [...ALLOW, ...allow].join("; ");
}

/** A document that tells which features it can hand on to its frames */
type PolicyDocument = Document & { featurePolicy?: { features(): readonly string[] } };

const MEDIA_SESSION = "mediasession";

/** Lets the player in a frame answer the system's media keys, where the browser leaves that to the page around it. */
export function allowIframeFeature(element: HTMLElement): void {
  const { featurePolicy } = element.ownerDocument as PolicyDocument;
  if (!(element instanceof HTMLIFrameElement) || !featurePolicy?.features().includes(MEDIA_SESSION)) return;
  element.allow = [element.allow, MEDIA_SESSION].filter(Boolean).join("; ");
}
