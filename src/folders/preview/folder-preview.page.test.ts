/*
 * Renders previews into the page's body and checks what a user sees and can click. A mocked icon
 * renderer stands in for loading: the icon's text decides whether it succeeds, fails, is missing
 * or throws. The tests share one folder, and the body is emptied after each because rendering only
 * appends.
 */
import { afterEach, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { StackRecord } from "../../../shared/bookmarks/index.ts";
import { renderFolderPreview } from "./folder-preview.ts";
import { treeOf } from "./preview-fixture.ts";

const STAND_IN = "data:image/svg+xml,stand-in";
/**
 * The quotation mark and bracket would end a CSS `url("…")` early if the address were not escaped.
 */
const GOOD = `data:image/svg+xml,a")b`;

/** Shows icons immediately. "gone" fails to load, "sealed" isn't available, "broken" throws. */
const processIcon = vi.fn(
  async (
    icon: string,
    element?: HTMLElement,
    _record?: StackRecord,
    onFail?: () => void,
  ): Promise<string | undefined> => {
    if (icon === "broken") throw new Error("No icon.");
    if (icon === "sealed") return undefined;
    // The address is still returned afterwards, so only this callback can bring up the initials.
    if (icon === "gone") onFail?.();
    if (icon && element) element.style.backgroundImage = `url(${JSON.stringify(icon === "gone" ? STAND_IN : icon)})`;
    return icon || STAND_IN;
  },
);

/**
 * Labels fall back from nickname to title to address: item 4 has only an address, whose first two
 * words give "HN".
 */
const stacks = treeOf(
  [2, 1, "Top floor", { icon: GOOD }],
  [3, 1, "", { title: "Rooms", icon: "gone" }],
  [4, 1, "", { value: "https://nas:5000", icon: "sealed" }],
  [5, 1, "Balcony", { icon: "broken" }],
  [6, 1, "Garden"],
);
const items = () => [...document.querySelectorAll<HTMLElement>(".folderPreviewItem")];

afterEach(() => {
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

it("shows icons, or initials if there are none", async () => {
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(renderFolderPreview(document.body, { stacks, folderId: "1", iconRenderer: { processIcon } })).toBeUndefined();
  // Only "broken" throws, hence a single logged error. Other icons may still be pending, so the
  // next check waits too.
  await vi.waitFor(() => expect(error).toHaveBeenCalledOnce());
  await vi.waitFor(() =>
    expect(items().map((item) => [item.textContent, item.classList.contains("show-initials")])).toEqual([
      ["TF", false],
      ["R", true],
      ["HN", true],
      ["B", true],
      ["G", true],
    ]),
  );
  const [good, gone] = items().map((item) => getComputedStyle(item));
  expect(good!.backgroundImage).toBe(`url(${JSON.stringify(GOOD)})`);
  // A default icon would be visible behind the letters.
  expect([good!.backgroundSize, gone!.backgroundSize]).toEqual(["auto", "0px 0px"]);
  // Garden has no icon, so its initials are set without asking the renderer.
  expect(processIcon.mock.calls.some(([, , record]) => record?.stack_id === 6)).toBe(false);
  await expect.element(page.getByRole("img", { name: "Rooms" })).toBeInTheDocument();
});

it("opens links and keywords, and says if there are none", async () => {
  const told: unknown[] = [];
  const options = {
    stacks,
    iconRenderer: { processIcon },
    onBookmark: ({ stack_id }: StackRecord) => told.push(stack_id),
    onKeyword: (term: string) => told.push(term),
  };
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The limit applies to links, not to the keyword search. "Balcony" is therefore missing as a
  // link, and the name "balcony" below matches only the keyword button, which appears once the
  // scheduled search has ended.
  renderFolderPreview(document.body, { ...options, folderId: 1, limit: 2 });
  expect(items()).toHaveLength(2);
  await userEvent.click(page.getByRole("button", { name: "Rooms" }));
  await userEvent.click(page.getByRole("button", { name: "balcony" }));
  expect(told).toEqual([3, "balcony"]);

  document.body.replaceChildren();
  renderFolderPreview(document.body, { ...options, folderId: 99 });
  expect(document.body.textContent).toBe("This folder has no bookmarks yet.");
  document.body.replaceChildren();
  // Without callbacks, neither the message nor the container for keywords is added.
  renderFolderPreview(document.body, { stacks, folderId: 99 });
  expect(document.body.childElementCount).toBe(0);
});
