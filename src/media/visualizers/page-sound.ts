/**
 * The sound of this page, as the desktop application hands it out. A file of another host can't be heard through its element,
 * but the page as a whole can.
 */

/** Calls `open` whenever somebody begins to listen; the tracks are stopped when nobody does any more. */
export type OpenSound = () => Promise<MediaStream>;

/** Null where the page can't hear what it plays. */
export function findPageSound(): OpenSound | null {
  const bridge = globalThis.dovenixDesktop;
  // The empty player's window has a smaller bridge.
  if (!bridge?.getAudioAnalysisSource) return null;
  return async () => {
    const mandatory = {
      chromeMediaSource: "tab",
      chromeMediaSourceId: await bridge.getAudioAnalysisSource(),
      // Or the capture would mute what people hear.
      disableLocalEcho: false,
    };
    // The platform's own form of constraints, which the web's types don't know.
    return navigator.mediaDevices.getUserMedia({ audio: { mandatory } as MediaTrackConstraints, video: false });
  };
}
