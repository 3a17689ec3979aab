/**
 * The panel strip without an account: `npx vite tests/pages/strip`. Clicking a folder opens it. With "?snap",
 * scrolling snaps to panels in windows of up to 500 pixels. "?dim" and "?light" choose a theme.
 */
import "../../../src/core/styles/base.css";
import "../../../src/lists/panels/panel.css";
import "../../../src/lists/rows/rows.css";
import "../../../src/manager/header.css";
import { definePanelStrip, setColumnSnapEnabled } from "../../../src/lists/strip/index.ts";
import { makePanel, openRow } from "./sample-panels.ts";

const choices = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) {
  for (const element of [document.documentElement, document.body]) {
    element.classList.toggle(theme, choices.has(theme));
  }
}

definePanelStrip();
const strip = document.querySelector("dovenix-panel-strip")!;
if (choices.has("snap")) void setColumnSnapEnabled(true);
void strip.appendPanel(makePanel(0), { mode: "instant", effects: false });
strip.addEventListener("click", ({ target }) => {
  const row = (target as Element).closest<HTMLElement>(".menuItem:not(.url)");
  if (row) void openRow(strip, row);
});
