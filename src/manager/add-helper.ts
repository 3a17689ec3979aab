/** The add button's form, which is loaded when it is first needed or when the page has nothing else to do. */
import { hard_message } from "../core/notices/index.ts";
import { lang } from "../core/texts/index.ts";
import { createReadGuard } from "../server/requests/index.ts";
import { type AddHelper, managerHooks } from "./manager-hooks.ts";

let loading: Promise<AddHelper> | undefined;

/** The add helper. A load that has failed is forgotten, so that the next call tries again. */
export function loadAddHelper(): Promise<AddHelper> {
  loading ??= managerHooks.loadAddHelper!().catch((error: unknown) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

/** The click on the add button. */
export async function openAddHelper(): Promise<void> {
  const guard = createReadGuard();
  try {
    const helper = await loadAddHelper();
    if (guard.isCurrent()) await helper.open({});
  } catch (error) {
    if (!guard.isCurrent()) return;
    console.error("The form for new bookmarks could not be opened.", error);
    const text = lang("[[The form for new bookmarks could not be opened. Please try again. =mgadd1]]");
    hard_message(text, { priority: "P0", category: "page-load", error });
  }
}
