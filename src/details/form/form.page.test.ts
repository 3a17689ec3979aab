import "../../core/styles/base.css";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { makeStackMap } from "../../../shared/bookmarks/placement.ts";
import { LINK, type StackRecord } from "../../../shared/bookmarks/stack-record.ts";
import { installBookmarks } from "../../bookmarks/index.ts";
import { installPagePlugins } from "../../core/page-plugins/index.ts";
import { answers, sent, startAccountTest } from "../../server/requests/account-fixture.ts";
import { account } from "../../server/state/index.ts";
import { SlidePanel } from "../panels/index.ts";
import { detailsHooks, LinkDetailsEditor, type LinkDetailsEditorOptions } from "./index.ts";

installPagePlugins();
installBookmarks();

const LOCATIONS = [
  { id: 0, name: "Home" },
  { id: 1, parentId: 0, name: "Flats" },
  { id: 2, parentId: 0, name: "Recipes" },
];
const VALUES = { title: "Old", url: "https://old.test/a", description: "", tags: "one two", notes: "n" };
const STORED = { stackId: 5, parentId: 1 };

function build(options: LinkDetailsEditorOptions = {}): LinkDetailsEditor {
  return new LinkDetailsEditor({ values: VALUES, ...options }).appendTo(document.body);
}

const savedFields = () =>
  sent
    // On a slow machine, there is also an error report, because texts can't be kept on the device in this test.
    .filter(({ fields }) => fields["proc"] === "modify")
    .map(({ fields }) => [fields["name"], decodeURIComponent(decodeURIComponent(fields["value"]!))]);
const isShown = (element: HTMLElement | null | undefined) => Boolean(element?.checkVisibility());

beforeEach(() => {
  startAccountTest();
  const texts = { nickname: "Old", value: VALUES.url, tags: VALUES.tags, notes: "n" };
  const record = { stack_id: 5, parent_id: 1, order_id: 1, is_url: LINK, ...texts };
  const state = { key_check: "", settings: { config: {} }, stack: makeStackMap([record as StackRecord]) };
  Object.assign(account, { ...state, proc: { sync: { generalUpdate: async () => {} } } });
});

afterEach(() => {
  vi.restoreAllMocks();
  document.body.replaceChildren();
  delete detailsHooks.loadSharePanel;
});

describe("fields", () => {
  it("save themselves under their names, even if the bookmark is moved while the user is typing", async () => {
    const form = build(STORED);
    const edits: string[] = [];
    document.body.addEventListener("dovenix-details-field-change", ({ detail }) => {
      edits.push(`${detail.field} ${account.stack[1]![5]![0].tags}`);
    });
    // On a slow machine, the first save starts while the title is still being typed.
    let answer = () => {};
    const answered = new Promise<void>((resolve) => {
      answer = resolve;
    });
    answers.push(() => answered.then(() => Response.json({ success: "true" })));
    await userEvent.type(form.fields!.input("tags"), "{End} three");
    await userEvent.type(form.$titleInput!, "{End}er");
    form.setParentId("9");
    expect(form.textFields.map((field) => [field.getAttribute("parent_id"), field._stackUpdateIsUnsaved!()])).toEqual(
      [true, false, false, true, false].map((isUnsaved) => ["9", isUnsaved]),
    );
    const saves = form.textFields.map((field) => field._stackUpdateFlush!());
    answer();
    await Promise.all(saves);
    expect(savedFields().sort()).toEqual([
      ["nickname", "Older"],
      ["tags", "one two three"],
    ]);
    expect(edits.slice(5, 7)).toEqual(["tags one two three", "nickname one two three"]);
  });

  it("in the form for new bookmarks aren't saved, but report the user's changes", async () => {
    const heard: string[] = [];
    const form = build({
      titleName: "title",
      onTitleInput: (value) => heard.push(value),
      onUrlInput: (value) => heard.push(value),
      onFieldInput: (name, value) => heard.push(`${name} ${value}`),
      onFieldChange: (name) => heard.push(`${name} left`),
    });
    form.setValues({ title: "From\nthe page", description: "d", notes: "" });
    expect(form.textFields.map(({ value }) => value)).toEqual(["From the page", VALUES.url, "d", "one two", ""]);
    expect(form.textFields.some((field) => field._stackUpdateFlush)).toBe(false);
    // Browsers would store the texts of encrypted accounts as plain text.
    expect(new Set(form.textFields.map(({ autocomplete }) => autocomplete))).toEqual(new Set(["off"]));
    await userEvent.type(form.fields!.input("notes"), "x");
    await userEvent.tab();
    expect(heard).toEqual(["notes x", "notes left"]);
  });

  it("are as high as their text, whether the user or code has written it", async () => {
    const form = build();
    const { $titleInput: title } = form;
    const notes = form.fields!.input("notes");
    const line = notes.offsetHeight;
    form.setValues({ notes: "1\n2\n3", title: "A long title ".repeat(30) });
    expect([notes.offsetHeight > 2 * line, title!.scrollHeight]).toEqual([true, title!.clientHeight]);
    form.$container!.style.width = "200px";
    expect(title!.scrollHeight).toBe(title!.clientHeight);
  });

  it("are hidden if they are read-only and empty", () => {
    const form = build({ ...STORED, editable: false, tagSuggestions: {}, onChooseIcon: vi.fn() });
    expect(form.textFields.map((field) => [field.readOnly, isShown(field)])).toEqual(
      [true, true, false, true, true].map((shows) => [true, shows]),
    );
    expect(form.textFields.some((field) => field._stackUpdateFlush)).toBe(false);
    expect([form.fields!.input("tags").role, form.$icon!.localName]).toEqual([null, "span"]);
  });
});

it("keep the title on one line", async () => {
  const submitted = vi.fn((event: Event) => event.preventDefault());
  const element = document.createElement("form");
  element.addEventListener("submit", submitted);
  document.body.append(element);
  const { $titleInput: title } = new LinkDetailsEditor().appendTo(element);
  await userEvent.type(title!, "One{Enter}");
  expect(submitted).toHaveBeenCalledOnce();
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", " two\r\n\r\nthree\n");
  title!.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  expect(title!.value).toBe("Onetwo three");
  title!.setRangeText("\nfour", 12, 12, "end");
  title!.dispatchEvent(new InputEvent("input", { bubbles: true }));
  expect([title!.value, title!.selectionStart]).toEqual(["Onetwo three four", 17]);
});

describe("address", () => {
  it("is used by the buttons as currently typed, even if it isn't saved", async () => {
    const opened = vi.spyOn(window, "open").mockReturnValue(null);
    const form = build(STORED);
    const { actionBar: bar, urlBar } = form;
    await userEvent.fill(urlBar!.$input, "https://new.test/b?c");
    for (const name of ["open", "homepage", "wayback"] as const) bar!.button(name)!.click();
    expect(opened.mock.calls.map(([url]) => url)).toEqual([
      "https://new.test/b?c",
      "https://new.test",
      "https://web.archive.org/web/https://new.test/b?c",
    ]);
    await userEvent.fill(urlBar!.$input, "About:config");
    expect([isShown(bar!.$bar), isShown(bar!.$root.querySelector("p"))]).toEqual([false, true]);
    form.setValues({ url: "javascript:alert(1)" });
    expect([bar!.button("open")!.getAttribute("href"), urlBar!.$container.matches(".https")]).toEqual(["#", false]);
  });

  it("can be saved if invisible characters were pasted with it", async () => {
    const input = build(STORED).urlBar!.$input;
    input.value = "\u200Bhttps://new.test/b\u200E";
    input.dispatchEvent(new InputEvent("input", { bubbles: true, inputType: "insertFromPaste" }));
    await input._stackUpdateFlush!();
    expect(savedFields()).toEqual([["value", "https://new.test/b"]]);
  });

  it.each(["Tab", "Enter"])("is completed with %s", async (key) => {
    const input = build(STORED).urlBar!.$input;
    await userEvent.fill(input, " new.test/b ");
    await userEvent.keyboard(`{${key}}`);
    await input._stackUpdateFlush!();
    expect(savedFields()).toEqual([["value", "https://new.test/b"]]);
  });

  it("shows its target if it is within the application", async () => {
    const openDestination = vi.fn();
    const onOpenFolder = vi.fn();
    const isLink = (url: string) => url.includes("#~/");
    const form = build({
      values: { url: "https://x.test/#~/1" },
      getDestination: (url) => (isLink(url) ? "↪ Home / Flats" : ""),
      canOpenDestination: (url) => !url.endsWith("gone"),
      openDestination,
      actions: { getFolderLink: (url) => (isLink(url) ? ({} as never) : null), onOpenFolder },
    });
    const { $destination: place, $input: input } = form.urlBar!;
    expect([place!.textContent, place!.ariaLabel]).toEqual(["↪ Home / Flats", "Open location: Home / Flats"]);
    expect([input.readOnly, input.tabIndex, form.actionBar!.button("open")!.ariaLabel]).toEqual([
      true,
      -1,
      "Open folder",
    ]);
    place!.click();
    form.actionBar!.button("open")!.click();
    expect([openDestination.mock.calls, onOpenFolder.mock.calls]).toEqual([
      [["https://x.test/#~/1"]],
      [["https://x.test/#~/1"]],
    ]);
    form.setValues({ url: "https://x.test/#~/gone" });
    expect(place!.disabled).toBe(true);
    form.setValues({ url: "https://x.test" });
    expect([isShown(place), input.readOnly, input.tabIndex]).toEqual([false, false, 0]);
  });
});

it("can be shared if there is a panel for it, which is loaded again after a failure", async () => {
  expect(build().actionBar!.button("share")).toBeNull();
  class Panel extends SlidePanel<[{ url: string; title: string }]> {
    protected readonly templateHtml = "<p></p>";
    protected override initPanel({ title, url }: { url: string; title: string }): void {
      this.template!.textContent = `${title} ${url}`;
    }
  }
  vi.spyOn(console, "error").mockReturnValue();
  const load = vi.fn().mockRejectedValueOnce(new Error("offline")).mockResolvedValue(new Panel());
  detailsHooks.loadSharePanel = load;
  const { actionBar: bar } = build({ actions: { getTitle: () => "T" } });
  const button = bar!.button("share")!;
  button.click();
  button.click();
  await vi.waitFor(() => expect(document.querySelector("#hard_message")).not.toBeNull());
  expect([load.mock.calls.length, button.querySelector(".loader")]).toEqual([1, null]);
  button.click();
  await vi.waitFor(() => expect(bar!.$root.lastElementChild!.textContent).toBe(`T ${VALUES.url}`));
  expect([bar!.hasOpenPanel(), button.ariaExpanded]).toEqual([true, "true"]);
  bar!.destroy(document.createElement("p"));
  expect(bar!.hasOpenPanel()).toBe(true);
  bar!.destroy(document.body);
  expect([bar!.hasOpenPanel(), bar!.$root.querySelectorAll("p").length]).toEqual([false, 1]);
});

it("shows the icon that was set last, and the default icon if it can't be loaded", async () => {
  const form = build({ fallbackIcon: "data:image/gif;base64,R0lGODlhAQABAAAAACw=" });
  const source = () => form.$iconImage!.getAttribute("src")!;
  expect(source()).toMatch(/^data:image\/gif/);
  // Nothing is shown until the icon has loaded.
  const isSeen = () => form.$icon!.matches(".hasIcon");
  expect(isSeen()).toBe(false);
  await vi.waitFor(() => expect(isSeen()).toBe(true));
  // Pictures from other sites must not be loaded.
  const missing = form.setIcon("https://elsewhere.test/icon.png").$iconImage!.getAttribute("src")!;
  form.setIcon("data:image/png;base64,AAAA");
  await vi.waitFor(() => expect(source()).toBe(missing));
});

describe("folder", () => {
  const wait = () => new Promise((resolve) => setTimeout(resolve));

  function choose(form: LinkDetailsEditor, id: number): void {
    const navigator = form.folderNavigator!;
    navigator.selectedFolderId = id;
    navigator.dispatchEvent(new CustomEvent("dovenix-folder-change", { detail: navigator.folderSelection as never }));
  }
  const actionsOf = (form: LinkDetailsEditor) =>
    form.$container!.querySelectorAll<HTMLButtonElement>(".linkDetailsLocationActions > button");

  it("has to be confirmed, and stays selected if the move fails", async () => {
    vi.spyOn(console, "error").mockReturnValue();
    const onChange = vi.fn(async (): Promise<false | undefined> => undefined);
    const onError = vi.fn();
    const onRevert = vi.fn();
    const form = build({ location: { locations: LOCATIONS, selectedFolderId: 1, onChange, onError, onRevert } });
    const [cancel, move] = actionsOf(form);
    const state = () => [form.folderNavigator!.selectedFolderId, isShown(move), move!.disabled];
    const said = () => form.$container!.querySelector(".linkDetailsLocationHint")!.textContent;
    expect([state(), said()]).toEqual([[1, false, false], ""]);
    choose(form, 2);
    expect(said()).toBe("Confirm with “Move”.");
    cancel!.click();
    expect([state(), onRevert.mock.calls.length]).toEqual([[1, false, false], 1]);

    choose(form, 2);
    onChange.mockResolvedValueOnce(false);
    move!.click();
    expect(state()).toEqual([2, true, true]);
    await wait();
    expect(state()).toEqual([2, true, false]);
    onChange.mockRejectedValueOnce(new Error("no"));
    move!.click();
    await wait();
    expect([state(), onError.mock.calls.length]).toEqual([[2, true, false], 1]);
    move!.click();
    await wait();
    expect(state()).toEqual([2, false, false]);
    expect(onChange).toHaveBeenLastCalledWith({ parentId: 2, virtualFolderNames: [], newFolderName: "" });
  });

  it("keeps the selection while the bookmark is moved, here or in another window", async () => {
    let end = (_answer: undefined) => {};
    const onChange = () => new Promise<undefined>((resolve) => (end = resolve));
    const form = build({ location: { locations: LOCATIONS, selectedFolderId: 1, onChange } });
    const [cancel, move] = actionsOf(form);
    choose(form, 2);
    move!.click();
    choose(form, 0);
    end(undefined);
    await wait();
    expect([form.folderNavigator!.selectedFolderId, isShown(move)]).toEqual([0, true]);
    form.updateLocations([...LOCATIONS, { id: 3, parentId: 1, name: "New" }], 3);
    expect([form.folderNavigator!.selectedFolderId, isShown(move)]).toEqual([0, true]);
    cancel!.click();
    expect(form.folderNavigator!.selectedFolderId).toBe(3);
    form.updateLocations(LOCATIONS, 1);
    expect([form.folderNavigator!.selectedFolderId, isShown(move)]).toEqual([1, false]);
    form.chooseLocation({ parentId: 2, virtualFolderNames: ["Soups"] });
    expect([form.folderNavigator!.folderSelection.path, isShown(move)]).toEqual(["Home / Recipes / Soups", true]);
  });

  it("only requests names for new folders when the user reaches the field", async () => {
    const recommender = vi.fn(async () => null);
    const recommendation = { recommender, suppressExistingFolders: true };
    const form = build({ location: { locations: LOCATIONS, selectedFolderId: 1, recommendation } });
    await wait();
    expect(recommender).not.toHaveBeenCalled();
    form.folderNavigator!.focus();
    await vi.waitFor(() => expect(recommender).toHaveBeenCalledOnce());
  });
});
