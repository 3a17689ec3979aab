/** Makes an empty document in a folder of the lists, and opens it with the caret in its title. */
import { locateStackItem } from "../../../shared/bookmarks/index.ts";
import { addItem, openItemFromList, type PanelStrip, panelId } from "../../lists/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import { bringIntoTree } from "../../server/sync/index.ts";
import { assertDocumentContext, captureDocumentContext } from "./document-context.ts";
import { createTextDocumentStack } from "./document-store.ts";

/** `input` is the folder's field for new items. What was typed before the document is there becomes its title. */
export async function createTextDocument(input: HTMLElement, readEarly: () => string): Promise<void> {
  const id = await createAndOpen(input);
  if (document.activeElement?.matches(`.parent_id_${id} .continuous-editor`)) write(readEarly());
}

/** Gives back the document's id. */
async function createAndOpen(input: HTMLElement): Promise<number | undefined> {
  const context = captureDocumentContext();
  const panel = input.closest<HTMLElement>(".menuList");
  const strip = input.closest<PanelStrip>("#menuStack");
  if (!panel || !strip || isPublicPage()) return undefined;
  const request = strip.requestToken();
  const answer = await createTextDocumentStack(panelId(panel), "", context);
  await bringIntoTree(answer);
  assertDocumentContext(context);
  const { parent_id, stack_id } = answer.stack;
  const record = locateStackItem(account.stack, stack_id, parent_id)?.item;
  // Somebody has closed the folder meanwhile, or opened something else.
  if (!record || !panel.isConnected) return undefined;
  if (!panel.querySelector(`.menuItem.stack_id_${stack_id}`)) addItem(record, panel);
  const isCurrent = () => context.current && panel.isConnected && strip.isRequestCurrent(request);
  await openItemFromList(stack_id, panel, isCurrent, undefined, { focusHeadline: true });
  return stack_id;
}

/** Writes a title at the caret, and goes on below it if the last key was Enter. */
function write(typed: string): void {
  const title = typed.trim().replaceAll("\n", " ");
  if (title) document.execCommand("insertText", false, title);
  if (typed.endsWith("\n")) document.execCommand("insertParagraph");
}
