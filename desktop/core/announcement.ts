/** News that one module gives and others ask for, so that the one who gives them needs to know none of the others. */

export interface Announcement<News extends unknown[]> {
  /** Calls the listener with all news from now on, once however often it is given; answers what ends that. */
  listen(listener: (...news: News) => void): () => void;
  tell(...news: News): void;
}

/** A new kind of news, without listeners. */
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
