/** Identifies this page's player. Every state it sends contains the id, so that the page recognizes its own states. */

function makeSessionId(): string {
  try {
    const bytes = crypto.getRandomValues(new Uint8Array(12));
    return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  } catch (error) {
    console.warn("[media center] The player's id is less random than it should be.", error);
    return Date.now().toString(36) + Math.random().toString(36).slice(2, 12);
  }
}

/** A new one each time the page is loaded */
export const PlaybackSessionId = makeSessionId();
