/** Saves a captured page as a bookmark, at the user's position in the lists. */
import { locateStackItem, ROOT_ID } from "../../../shared/bookmarks/index.ts";
import { reportCaughtError } from "../../core/error-reports/index.ts";
import { codeOf, REQUEST_CANCELED } from "../../core/errors/index.ts";
import { optimizeUploadIcon } from "../../core/images/index.ts";
import { hard_message } from "../../core/notices/index.ts";
import { lang } from "../../core/texts/index.ts";
import { canAddToList, folderPanels, panelId } from "../../lists/index.ts";
import { createReadGuard } from "../../server/requests/index.ts";
import { account } from "../../server/state/index.ts";
import type { CapturedPageData } from "./captured-page.ts";

/** Where to add a new bookmark; by default, at the end */
interface Place {
  parentId: number;
  orderId?: number;
}

/**
 * After the row that has or last had the focus; otherwise at the end of the last open list in which items can be added
 */
function placeForCapture(): Place {
  const panels = folderPanels().filter((panel) => canAddToList(panel.classList.contains("webfeed-list")));
  for (const panel of panels) {
    const row = panel.querySelector(".menuItem.focus");
    const id = Number(row?.getAttribute("stack_id"));
    const located = row && locateStackItem(account.stack, id, panelId(panel));
    if (located) return { parentId: located.parentId, orderId: located.item.order_id + 1 };
  }
  const last = panels.at(-1);
  return { parentId: last ? panelId(last) : ROOT_ID };
}

/** Saves a page. It is kept on the device until the server has it. If the server refuses it, the user is told. */
export async function saveCapturedPage(page: CapturedPageData): Promise<void> {
  const { faviconBase64, largestText, metaDescription, metaKeywords = "", text = [], title, url } = page;
  const guard = createReadGuard();
  const { orderId, parentId } = placeForCapture();
  try {
    const icon = await optimizeUploadIcon(faviconBase64);
    guard.requireCurrent();
    await account.addBookmark(url, parentId, {
      forceType: "link",
      ...(title?.trim() && { nickname: title }),
      ...(orderId && { orderId }),
      ...(icon && { icon }),
      description: metaDescription || largestText || "",
      capturedPage: { keywords: metaKeywords, wordcloud: text.join() },
      untilSaved: true,
    });
  } catch (error) {
    if (codeOf(error) === REQUEST_CANCELED) return;
    console.error("A captured page could not be saved.", error);
    reportCaughtError(error);
    if (!guard.isCurrent()) return;
    const notice = lang("[[Changes could not be saved. Please try again. =lbedits1]]");
    hard_message(notice, { priority: "P0", category: "bookmark-save", error });
  }
}
