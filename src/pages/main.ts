/**
 * The entry script of the manager document: first the styles, then what every screen needs, then the screen for the
 * address.
 */
import "./polyfills.ts";
import "../core/styles/base.css";
import { installBookmarks } from "../bookmarks/index.ts";
import { installClientErrorHooks, reportClientError } from "../core/error-reports/index.ts";
import { answerHasFlag, hard_message, markErrorHandled, showHardMessage } from "../core/notices/index.ts";
import { installPagePlugins } from "../core/page-plugins/index.ts";
import { absoluteUrlForPath, markPageReady, startRouting } from "../core/routing/index.ts";
import { lang } from "../core/texts/index.ts";
import {
  installRequestServices,
  installServerMembers,
  reloadWhenOutdated,
  watchPageEnd,
} from "../server/requests/index.ts";
import { screenFiles } from "./page-files.ts";
import { routeTable } from "./route-table.ts";

installClientErrorHooks(window);
// Otherwise iPhones zoom in on every field, because texts are smaller than 16 pixels. Users can still zoom in.
if (CSS.supports("-webkit-touch-callout", "none")) {
  document.querySelector<HTMLMetaElement>("meta[name=viewport]")!.content = "width=device-width, maximum-scale=1";
}
installPagePlugins();
installServerMembers();
installBookmarks();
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

watchPageEnd();
reloadWhenOutdated(import.meta.url);
startRouting(routeTable, screenFiles);
