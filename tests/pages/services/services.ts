/**
 * A page for services without their own screen: `npx vite tests/pages/services`. The viewport scrolls in both
 * directions and contains a list and a strip that scroll too, and two fields reject texts that are too long.
 */
import "../../../src/core/styles/base.css";
import "../../../src/manager/header.css";
import "./services.css";
import { guardTextInput } from "../../../src/core/focus/text-input-guard.ts";
import { attachInlineScrollbar, installScrollViewport } from "../../../src/core/scroll/index.ts";
import { copyTextWithTooltip } from "../../../src/core/ui/copy-text.ts";

const find = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind;
const title = find<HTMLInputElement>("title");
const notes = find<HTMLTextAreaElement>("notes");
const board = document.querySelector<HTMLElement>(".board")!;

guardTextInput(title, (value) => value.length <= 49_119);
guardTextInput(notes, (value) => value.length <= 60);
for (const field of [title, notes]) {
  field.addEventListener("input", () => {
    find("told").textContent = String(Number(find("told").textContent) + 1);
  });
}
find("copy").addEventListener(
  "click",
  (event) => void copyTextWithTooltip(title.value, event, { placement: "element" }),
);

find("list").append(
  ...Array.from({ length: 40 }, (_, index) => {
    const row = document.createElement("p");
    row.textContent = `Row ${index + 1}`;
    return row;
  }),
);
find("strip").textContent = "Home / Everything since 1998 / Studio Halm / Invoices / Letters to a young cartographer";

function addSheet(): void {
  const sheet = document.createElement("section");
  sheet.className = "floating sheet";
  sheet.style.height = "400px";
  sheet.textContent = `Sheet ${board.childElementCount - 3}`;
  board.append(sheet);
}
find("grow").addEventListener("click", addSheet);
for (let count = 0; count < 9; count++) addSheet();

// The manager page uses its own element here.
const viewport = document.createElement("div");
viewport.style.paddingTop = "66px";
viewport.style.paddingLeft = "20px";
board.replaceWith(viewport);
viewport.append(board);
installScrollViewport(viewport);
attachInlineScrollbar(find("list"), "y");
attachInlineScrollbar(find("strip"));
