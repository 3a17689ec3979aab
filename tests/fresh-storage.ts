/**
 * Runs before every test file of pages. Several of them share a browser, so data that one has stored would affect the
 * next.
 */
localStorage.clear();

// Without a network, pages would wait for it. Their tests don't need one.
Object.defineProperty(Navigator.prototype, "onLine", { get: () => true, configurable: true });
