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
