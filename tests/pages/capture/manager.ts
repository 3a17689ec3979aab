/** The application itself, loaded after the simulated extension. */
import "../../../src/pages/main.ts";
