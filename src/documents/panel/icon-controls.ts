/**
 * Shows a document's own icon, and lets its owner choose or remove it. The document's controller installs this with the
 * panel.
 */
import { reportClientError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { ask } from "../../core/page-plugins/index.ts";
import { lang } from "../../core/texts/index.ts";
import { chooseIcon } from "../../details/view/index.ts";
import { processIcon, updateLists } from "../../lists/index.ts";
import { callProcedure } from "../../server/requests/index.ts";
import { sealItem } from "../../server/state/index.ts";
import type { DocumentExtra, OpenTextDocument } from "../store/index.ts";
import { ContinuousDocumentView } from "./continuous-document-view.ts";

/** Reports nothing if the account has been closed. */
function report(message: string, error: unknown): void {
  if (codeOf(error) !== REQUEST_CANCELED) void reportClientError({ kind: "caught_error", message, error });
}

/** Follows the icon of an open document until its panel is closed. */
export function addIconControls(open: OpenTextDocument): DocumentExtra {
  const { isOwner, stack, view } = open;
  if (!(view instanceof ContinuousDocumentView)) throw new Error("This view has no icon.");
  let isDestroyed = false;
  let latest = 0;
  const isAlive = () => !isDestroyed && open.context.sameView;

  const refresh = async () => {
    const own = ++latest;
    const hasIcon = Boolean(stack.icon);
    let address: string | undefined;
    try {
      if (hasIcon) address = await processIcon(stack.icon, new Image(), stack);
    } catch (error) {
      report("A document's icon can't be shown.", error);
      if (codeOf(error) === REQUEST_CANCELED) return;
    }
    if (isAlive() && own === latest) view.setIcon(address ?? null, hasIcon);
  };

  const choose = async () => {
    if (!isAlive() || !view.editable) return;
    try {
      await chooseIcon(stack, (address) => isAlive() && view.setIcon(address, true));
      if (isAlive()) updateLists(stack);
    } catch (error) {
      // The user has already been told.
      report("A document's icon could not be stored.", error);
    }
    if (isAlive()) await refresh();
  };

  const remove = async () => {
    const { icon } = stack;
    const isUnchanged = () => isAlive() && view.editable && stack.icon === icon;
    if (!icon || !isUnchanged()) return;
    const isSure = await ask(
      lang("[[Remove icon =tedrmi]]"),
      lang("[[The document will get its default icon back. =tedrmt]]"),
      [
        { label: lang("[[Cancel =b4995d]]"), value: false },
        { label: lang("[[Remove icon =tedrmi]]"), value: true, primary: true },
      ],
    );
    if (!isSure || !isUnchanged()) return;
    view.iconRemoveButton.disabled = true;
    try {
      await sealItem(stack);
      const fields = { stack_id: stack.stack_id, icon, ete_index: open.context.epoch };
      await callProcedure("stack_icon_remove", fields, { sync: "user", appliesEvents: true });
      if (!isAlive()) return;
      if (stack.icon === icon) stack.icon = "";
      updateLists(stack);
      await refresh();
      // By now, the user may be writing again.
      const isFree = [document.body, view.iconRemoveButton].includes(document.activeElement as HTMLElement);
      if (isFree) view.iconButton.focus({ preventScroll: true });
    } catch (error) {
      report("A document's icon could not be removed.", error);
      if (isAlive() && codeOf(error) !== REQUEST_CANCELED) {
        view.status.textContent = lang("[[The icon could not be removed. Please try again. =tedrmf]]");
      }
    } finally {
      view.iconRemoveButton.disabled = false;
    }
  };

  if (isOwner) {
    view.onChooseIcon = () => void choose();
    view.onRemoveIcon = () => void remove();
  }
  void refresh();
  return {
    refreshIcon: () => void refresh(),
    destroy() {
      isDestroyed = true;
      view.onChooseIcon = view.onRemoveIcon = undefined;
    },
  };
}
