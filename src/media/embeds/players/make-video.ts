/** The video element for media that the page plays itself. */

/**
 * An element with the browser's own controls, which preloads only the metadata. Without an address, a library provides
 * the media.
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
