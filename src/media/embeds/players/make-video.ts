/** The element in which the page itself plays. */

/** An element with the browser's own controls, which loads no more than it needs to know how long it plays. */
export function makeVideo(address: string): HTMLVideoElement {
  const video = document.createElement("video");
  video.controls = true;
  video.autoplay = false;
  video.playsInline = true;
  video.preload = "metadata";
  video.src = address;
  return video;
}
