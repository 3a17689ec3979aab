/** The frame in which the page of a service plays. */

/** Whoever puts it into a document limits its rights before. */
export function makeFrame(address: URL): HTMLIFrameElement {
  const frame = document.createElement("iframe");
  // Services refuse pages that don't say where they are, but the path of ours names an account.
  frame.referrerPolicy = "strict-origin-when-cross-origin";
  frame.src = address.href;
  return frame;
}
