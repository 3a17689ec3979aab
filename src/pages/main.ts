/** Entry of the manager document: the look first, then what every screen stands on, then the screen of the address. */
import "../desktop/base.css";
import { hard_message, markErrorHandled, showHardMessage } from "../core/notices.ts";
import { routeTable } from "../core/route-table.ts";
import { absoluteUrlForPath, startRouting } from "../core/router.ts";
import { lang } from "../core/translations.ts";
import { AppState } from "../server/app-state.ts";
import { installRequestServices } from "../server/request-services.ts";

AppState.bookmarks.url = absoluteUrlForPath;

installRequestServices({
  absoluteUrlForPath,
  lang,
  hard_message,
  showHardMessage,
  markErrorHandled,
  // Nobody sends reports yet: an error is on the console.
  reportClientError: () => Promise.resolve(false),
});

startRouting(routeTable, { hard_message });
