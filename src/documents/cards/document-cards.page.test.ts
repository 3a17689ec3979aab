/*
 * Runs document cards in a real browser on a small account tree. Each test first calls show, which
 * opens the lists, creates the cards with a seal and renders one card into the page. The tests
 * then change the tree, press keys or paste, and look at the card or the callbacks. The variables
 * for the cards and the card are shared, so show must finish before a test uses them, and the
 * cards are destroyed after each test.
 */
import { afterEach, expect, it, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { removeItem, type StackRecord, TEXT_DOCUMENT } from "../../../shared/bookmarks/index.ts";
import { folder, item, openLists } from "../../lists/lists-fixture.ts";
import { objMultiSelect } from "../../lists/selection/selection.ts";
import { account } from "../../server/state/index.ts";
import { createBookmarkSeal, type DocumentBookmarkSection } from "../model/index.ts";
import { DocumentBookmarkCards } from "./document-cards.ts";

const KEY = btoa("k".repeat(32));
/**
 * The title and address differ from those of the live bookmark, so a card's title reveals which
 * data it uses.
 */
const section: DocumentBookmarkSection = {
  ...{ id: "s", type: "bookmark", bookmarkId: 5 },
  ...{ title: "As it was", url: "https://was.example/" },
};
/**
 * Even an empty objWebFeed turns a folder into a public collection, because the code only tests
 * whether it is truthy.
 */
const collection = { objWebFeed: {} } as Partial<StackRecord>;
/**
 * Built anew for each test, since the first one renames and removes bookmark 5.
 */
const records = () => [
  folder(1, 0, 1),
  item(5, 1, 1, { nickname: "Erker", value: "https://a.example/" }),
  { ...folder(2, 0, 2), ...collection },
  item(6, 2, 1),
  item(9, 0, 3, { is_url: TEXT_DOCUMENT, nickname: "Plan" }),
];

let cards: DocumentBookmarkCards;
let card: HTMLElement;
const remove = vi.fn();

async function show(shown = section, state: Partial<typeof account> = {}): Promise<void> {
  await openLists(records(), state);
  // The tree is addressed by parent and then by id, so this is document 9 in folder 0.
  const stack = account.stack[0]![9]![0];
  const seal = await createBookmarkSeal(KEY);
  cards = new DocumentBookmarkCards({ stack, seal, isCurrent: () => true, leaveFullscreen: () => {} });
  card = document.createElement("div");
  document.body.append(card);
  cards.renderCard(card, shown, remove);
}
const title = () => card.querySelector(".document-bookmark-title")!.textContent;
const actions = () =>
  [...card.querySelectorAll<HTMLElement>("[data-icon]")]
    .filter(({ hidden }) => !hidden)
    .map(({ dataset }) => dataset["icon"]);
/**
 * The cards don't notice a change to account.stack by themselves; they update on this event,
 * whatever its detail says.
 */
const announceChange = (structureChanged = true) =>
  window.dispatchEvent(new CustomEvent("dovenix-bookmark-tree-change", { detail: { structureChanged } }));

// Without destroy, the cards of earlier tests would go on answering the tree event.
afterEach(() => {
  cards.destroy();
  remove.mockReset();
});

it("follows its bookmark, and shows the document's stored data once that is deleted", async () => {
  await show();
  expect([title(), actions()]).toEqual(["Erker", ["remove", "open", "location", "select"]]);
  // Taken before the change, to prove that an update keeps the link element instead of replacing
  // it.
  const link = card.querySelector<HTMLAnchorElement>("[data-icon=open]")!;
  account.stack[1]![5]![0].nickname = "Balkon";
  announceChange(false);
  expect([title(), card.ariaLabel, card.contains(link)]).toEqual(["Balkon", "Balkon", true]);
  card.querySelector<HTMLElement>("[data-icon=select]")!.click();
  expect([...objMultiSelect.keys()]).toEqual([5]);
  removeItem(account.stack, { parent_id: 1, stack_id: 5, order_id: 1 } as never);
  announceChange();
  // A deleted bookmark can't be located or selected, but the stored address can still be opened.
  expect([title(), actions()]).toEqual(["As it was", ["remove", "open"]]);
  expect(card.querySelector<HTMLAnchorElement>("[data-icon=open]")!.href).toBe("https://was.example/");
});

// The climb from bookmark 6 ends at folder 2, which has an objWebFeed, so the lookup fails and the
// card falls back to its stored data.
it("uses nothing from a public collection that is part of the account", async () => {
  await show({ ...section, bookmarkId: 6 });
  expect(title()).toBe("As it was");
});

// The first Enter asks and the second confirms. Escape withdraws the question, and so does Tab,
// because the button loses the focus. Holding Enter down asks but doesn't confirm.
it.each([
  ["{Enter}{Enter}", 1],
  ["{Enter}{Escape}", 0],
  ["{Enter}{Tab}", 0],
  ["{Enter>5/}", 0],
])("is removed by a second click: %s", async (keys, times) => {
  await show();
  const button = card.querySelector<HTMLElement>(".document-bookmark-remove")!;
  button.focus();
  await userEvent.keyboard(keys);
  expect(remove).toHaveBeenCalledTimes(times);
});

// The second click arrives with a detail of 2, which the button ignores, so the question stays
// open.
it("isn't removed by a double click", async () => {
  await show();
  await userEvent.dblClick(card.querySelector(".document-bookmark-remove")!);
  expect(remove).not.toHaveBeenCalled();
});

it("is pasted as a card only in its own document", async () => {
  await show();
  const { reference } = cards.clipboardBlock(card, section);
  const pasted = { type: "clipboard-bookmark", title: "Erker", url: "https://a.example/", text: "" } as const;
  const open = async (seal: string) => cards.resolveClipboardReference(seal, { ...pasted, reference: seal });
  expect(await open((await reference)!)).toMatchObject({ type: "bookmark", bookmarkId: 5 });
  // A seal with a different key plays the part of another document. Its reference can't be opened
  // here, so no card results.
  const foreign = await createBookmarkSeal(btoa("f".repeat(32)));
  expect(await open(await foreign!.seal(5))).toBeNull();
});

it("lets the user choose a bookmark by its path", async () => {
  await show();
  const [anchor, onChoose, onClose] = [document.createElement("button"), vi.fn(), vi.fn()];
  // Outside a panel, the button appears with a transition and can't be focused until then.
  document.querySelector(".menuList")!.append(anchor);
  cards.chooseBookmark(anchor, onChoose, onClose);
  // An empty query lists only bookmarks. Bookmark 6 is left out because it is in a collection, and
  // 9 because it is a document.
  expect(page.getByRole("option").elements()).toHaveLength(1);
  // The slash lists folders, the first Enter opens folder 1, and the second chooses bookmark 5 in
  // it.
  await userEvent.keyboard("/{Enter}{Enter}");
  expect(onChoose).toHaveBeenCalledWith({ type: "bookmark", bookmarkId: 5, title: "Erker", url: "https://a.example/" });
  expect([onClose.mock.calls.length, document.querySelector(".document-bookmark-picker")]).toEqual([1, null]);
  cards.chooseBookmark(anchor, onChoose, onClose);
  await userEvent.keyboard("{Escape}");
  expect([document.activeElement, onClose.mock.calls.length]).toEqual([anchor, 2]);
});
