/** Creates an empty document in a folder of the lists, and opens it with the caret in its title. */
import { locateStackItem } from "../../../shared/bookmarks/index.ts";
import { addItem, openItemFromList, type PanelStrip, panelId } from "../../lists/index.ts";
import { account, isPublicPage } from "../../server/state/index.ts";
import { insertAddedItems } from "../../server/sync/index.ts";
import { assertDocumentContext, captureDocumentContext } from "./document-context.ts";
import { createTextDocumentStack } from "./document-store.ts";

/** `input` is the folder's field for new items. The document starts with what was typed while it was being created. */
export async function createTextDocument(input: HTMLElement, readEarly: () => string): Promise<void> {
  const id = await createAndOpen(input);
  const editor = document.activeElement;
  if (editor?.matches(`.parent_id_${id} .continuous-editor`)) write(editor, readEarly());
}

/** Resolves with the document's id. */
async function createAndOpen(input: HTMLElement): Promise<number | undefined> {
  const context = captureDocumentContext();
  const panel = input.closest<HTMLElement>(".menuList");
  const strip = input.closest<PanelStrip>("#menuStack");
  if (!panel || !strip || isPublicPage()) return undefined;
  const request = strip.requestToken();
  const answer = await createTextDocumentStack(panelId(panel), "", context);
  await insertAddedItems(answer);
  assertDocumentContext(context);
  const { parent_id, stack_id } = answer.stack;
  const record = locateStackItem(account.stack, stack_id, parent_id)?.item;
  // The user has closed the folder or opened something else in the meantime.
  if (!record || !panel.isConnected) return undefined;
  if (!panel.querySelector(`.menuItem.stack_id_${stack_id}`)) addItem(record, panel);
  const isCurrent = () => context.current && panel.isConnected && strip.isRequestCurrent(request);
  await openItemFromList(stack_id, panel, isCurrent, undefined, { focusHeadline: true });
  return stack_id;
}

/** Types a title at the caret, and the remaining text below it. */
function write(editor: Element, typed: string): void {
  for (const [index, line] of typed.trimStart().split("\n").entries()) {
    // Like pressing Enter. The browser's own command would leave an empty line.
    if (index) editor.dispatchEvent(new InputEvent("beforeinput", { inputType: "insertParagraph", cancelable: true }));
    if (line) document.execCommand("insertText", false, line);
  }
}
