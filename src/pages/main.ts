/** Entry of the manager document: the look first, then what every screen stands on, then the screen of the address. */
import "../desktop/base.css";
import { reportClientError } from "../core/error-reports/index.ts";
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
  reportClientError,
});

startRouting(routeTable, { hard_message });
