/** A simple event, so that the module that sends it doesn't need to know its listeners */

export interface Announcement<News extends unknown[]> {
  /** Adds a listener, only once even if it is added again. Returns a function that removes it. */
  listen(listener: (...news: News) => void): () => void;
  tell(...news: News): void;
}

/** Creates an event without listeners. */
export function createAnnouncement<News extends unknown[]>(): Announcement<News> {
  const listeners = new Set<(...news: News) => void>();
  return {
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    tell(...news) {
      for (const listener of [...listeners]) listener(...news);
    },
  };
}
