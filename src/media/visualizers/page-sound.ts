/**
 * The sound of this page, captured by the desktop application. Files from other hosts can't be analyzed through their
 * element, but the page as a whole can.
 */

/** Opens the sound when the first subscriber needs it. Its tracks are stopped after the last one has gone. */
export type OpenSound = () => Promise<MediaStream>;

/** Null if the page can't capture its own sound */
export function findPageSound(): OpenSound | null {
  const bridge = globalThis.dovenixDesktop;
  // The window of the empty player has a smaller bridge.
  if (!bridge?.getAudioAnalysisSource) return null;
  return async () => {
    const mandatory = {
      chromeMediaSource: "tab",
      chromeMediaSourceId: await bridge.getAudioAnalysisSource(),
      // Otherwise capturing would mute the page.
      disableLocalEcho: false,
    };
    // These constraints are specific to Chromium and missing in the standard types.
    return navigator.mediaDevices.getUserMedia({ audio: { mandatory } as MediaTrackConstraints, video: false });
  };
}
