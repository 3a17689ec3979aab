/** Names this page's player. Every state that it sends bears the name, so that it knows its own again. */

function makeSessionId(): string {
  try {
    const bytes = crypto.getRandomValues(new Uint8Array(12));
    return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  } catch (error) {
    console.warn("[media center] The player's name is less random than it should be.", error);
    return Date.now().toString(36) + Math.random().toString(36).slice(2, 12);
  }
}

/** One for each load of the page. */
export const PlaybackSessionId = makeSessionId();
