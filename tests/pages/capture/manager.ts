/** The application itself, once there is an extension around it. */
import "../../../src/pages/main.ts";
