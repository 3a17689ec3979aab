/**
 * Runs before every test file of pages. Several of them share a browser, so data that one has stored would affect the
 * next.
 */
localStorage.clear();
