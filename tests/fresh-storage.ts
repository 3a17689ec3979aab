/** Runs before every test file of pages: several share a browser, and what one has stored on the device would hold in the next. */
localStorage.clear();
