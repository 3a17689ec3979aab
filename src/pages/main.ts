/** Entry of the manager document: the look first, then what every screen stands on, then the screen of the address. */
import "../core/styles/base.css";
import { reportClientError } from "../core/error-reports/index.ts";
import "../core/page-plugins/index.ts";
import "../server/requests/q-members.ts";
import { answerHasFlag, hard_message, markErrorHandled, showHardMessage } from "../core/notices/notices.ts";
import { markPageReady } from "../core/routing/page-ready.ts";
import { absoluteUrlForPath, startRouting } from "../core/routing/router.ts";
import { lang } from "../core/texts/translations.ts";
import { installRequestServices } from "../server/requests/request-services.ts";
import { routeTable } from "./route-table.ts";
import "../bookmarks/bookmarks-namespace.ts";

installRequestServices({
  absoluteUrlForPath,
  answerHasFlag,
  lang,
  hard_message,
  showHardMessage,
  markErrorHandled,
  markPageReady,
  reportClientError,
});

startRouting(routeTable);
