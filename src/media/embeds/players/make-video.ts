/** The element in which the page itself plays. */

/**
 * An element with the browser's own controls, which loads no more than it needs to know how long it plays. Without an address, a
 * library brings what it plays.
 */
export function makeVideo(address?: string): HTMLVideoElement {
  const video = document.createElement("video");
  video.controls = true;
  video.autoplay = false;
  video.playsInline = true;
  video.preload = "metadata";
  if (address) video.src = address;
  return video;
}
