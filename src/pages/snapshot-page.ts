/**
 * The entry script for the document that shows a page saved on this device. The fragment of the address names the page,
 * and doesn't change.
 */
import "./polyfills.ts";
import "../core/styles/base.css";
import { installClientErrorHooks } from "../core/error-reports/index.ts";
import { installPagePlugins } from "../core/page-plugins/index.ts";
import { go, setInAppPath, startRouting } from "../core/routing/index.ts";
import { screenFiles } from "./page-files.ts";

const name = "snapshot";

installClientErrorHooks(window);
installPagePlugins();
go("memory");
setInAppPath(location.hash.slice(1));
startRouting(
  [{ path: /^\/load\/[a-z0-9]+\/snapshot-[a-z0-9]+-\d+/, controller: name, css: name, js: name, action: name }],
  screenFiles,
);
