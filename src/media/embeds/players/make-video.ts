/** The video element for media that the page plays itself. */

/** What the user has last chosen in any video. Each track of a queue has an element of its own. */
const sound = { volume: 1, muted: false };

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
  Object.assign(video, sound);
  video.addEventListener("volumechange", () => {
    sound.volume = video.volume;
    sound.muted = video.muted;
  });
  // The user may have changed another video since this one was shown.
  video.addEventListener("play", () => Object.assign(video, sound));
  if (address) video.src = address;
  return video;
}
