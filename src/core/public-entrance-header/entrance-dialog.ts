/** Dialogs shown before a screen. They look like the entrance pages: a sheet on a desk, with the public header. */
import "./entrance-dialog.css";
import entranceDesk from "../../assets/entrance-desk.svg?raw";
import { Dialog, type DialogOptions, makeElement } from "../ui/index.ts";
import { definePublicEntranceHeader } from "./public-entrance-header.ts";

/**
 * Creates such a dialog from its sheet. Choosing another language reloads the page, which then opens the dialog again.
 */
export function makeEntranceDialog(sheet: HTMLElement, options: DialogOptions = {}): Dialog {
  definePublicEntranceHeader();
  const dialog = new Dialog(sheet, { closeable: false, ...options, isScreen: true });
  const { backdrop } = dialog;
  backdrop.className = "entrance entranceDialog";
  backdrop.insertAdjacentHTML("afterbegin", entranceDesk);
  const header = document.createElement("dovenix-public-entrance-header");
  for (const name of ["account-link", "reload-on-change"]) header.setAttribute(name, "");
  backdrop.prepend(header);
  sheet.classList.add("entranceSheet");
  sheet.prepend(makeElement("span", "entranceBird"));
  return dialog;
}
