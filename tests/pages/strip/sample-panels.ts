/**
 * Sample folders without an account: panels that look and open like real ones, for the strip's page, tests and
 * measurements.
 */
import type { PanelStrip } from "../../../src/lists/strip/index.ts";

/**
 * The folders come first and links fill the remaining rows: by default 8 folders and 4 links. If
 * folders is at least as large as rows, there are no links.
 */
export interface SampleOptions {
  rows?: number;
  /** How many of the rows are folders */
  folders?: number;
}

const NAMES = ["Flat hunt", "Leipzig", "Besichtigungen", "April", "Landlords", "Kitchen", "Reading pile", "Music"];
const LINKS = ["Moving boxes", "Mietspiegel", "What can I afford?", "Rooms by the week", "Map of quiet streets"];

/** Returns the panel of a folder with its rows. */
export function makePanel(folder: number, { rows = 12, folders = 8 }: SampleOptions = {}): HTMLElement {
  const panel = document.createElement("section");
  panel.className = "menuList";
  panel.setAttribute("parent_id", String(folder));
  // Only folder 0, the root, has the account box. Row ids start at 1, so opening a row never
  // creates a second one.
  if (!folder) {
    const account = panel.appendChild(document.createElement("div"));
    account.id = "accountBox";
    account.textContent = "Marlene Voss";
  }
  const bar = panel.appendChild(document.createElement("div"));
  bar.className = "stackBar";
  bar.dataset["panelBar"] = "";
  const name = bar.appendChild(document.createElement("h2"));
  name.className = "stackBarInner";
  // The number wraps around the list: folder 13 gets place 5, "Kitchen". Rows choose their titles
  // in the same way from their id, so a panel has the name of the row that opened it.
  name.textContent = NAMES[folder % NAMES.length]!;
  const list = panel.appendChild(document.createElement("div"));
  list.className = "listPH";
  list.dataset["panelBody"] = "";
  for (let index = 0; index < rows; index++) list.append(makeRow(folder, index, index < folders));
  const input = list.appendChild(document.createElement("input"));
  input.className = "new";
  input.placeholder = "Address or folder name";
  return panel;
}

function makeRow(folder: number, index: number, isFolder: boolean): HTMLElement {
  // The id contains the way to the row: the third row of folder 1 has 1 * 10 + 2 + 1 = 13, and its
  // own first row has 131.
  const id = folder * 10 + index + 1;
  const row = document.createElement("a");
  // Links are marked with "url", which the strip's page uses to ignore clicks on them.
  row.className = `menuItem stack_id_${id}${isFolder ? "" : " url"}`;
  row.setAttribute("stack_id", String(id));
  row.setAttribute("parent_id", String(folder));
  row.tabIndex = 0;
  const title = document.createElement("span");
  title.className = "menuItemTitle";
  title.textContent = isFolder ? NAMES[id % NAMES.length]! : LINKS[index % LINKS.length]!;
  if (!isFolder) {
    const icon = document.createElement("span");
    icon.className = "icon";
    row.append(icon);
  }
  row.append(title);
  return row;
}

/** Opens a row's folder to the right of its panel, like the lists. */
export async function openRow(strip: PanelStrip, row: HTMLElement, options?: SampleOptions): Promise<HTMLElement> {
  // The token is taken before anything changes, so that it stands for this opening when it is
  // checked below.
  const request = strip.requestToken();
  const from = row.closest<HTMLElement>(".menuList")!;
  for (const selected of from.querySelectorAll(".menuItem.selected")) selected.classList.remove("selected");
  row.classList.add("selected");
  const { panels } = strip;
  // Everything to the right of the row's panel belongs to an earlier choice and goes first. With
  // panels 0, 3 and 35, a row in panel 0 removes 3 and 35. The slice is a copy, so removing panels
  // can't disturb the loop.
  for (const panel of panels.slice(panels.indexOf(from) + 1)) strip.removePanel(panel);
  const panel = makePanel(Number(row.getAttribute("stack_id")), options);
  void strip.appendPanel(panel, { mode: "sequence", effects: false });
  const settled = strip.presentPanel(panel, { mode: "sequence" });
  // Scrolling is skipped if the strip no longer considers this request current. The panel is
  // returned either way, once its presentation has settled.
  if (strip.isRequestCurrent(request)) void strip.reveal(panel, { align: "end", reference: panel });
  await settled;
  return panel;
}
