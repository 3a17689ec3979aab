/** The frame that contains the player page of a service. */

/** Creates the frame. Call `limitFrame` before adding it to a document. */
export function makeFrame(address: URL): HTMLIFrameElement {
  const frame = document.createElement("iframe");
  // Services refuse pages without a referrer, but the path of ours contains the name of an account, so only the origin
  // is sent.
  frame.referrerPolicy = "strict-origin-when-cross-origin";
  frame.src = address.href;
  return frame;
}
