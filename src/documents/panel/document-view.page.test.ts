import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { buildFolderLinkHash, type StackRecord } from "../../../shared/bookmarks/index.ts";
import type { DocumentValue } from "../model/index.ts";
import { documentLabels, type OpenTextDocument } from "../store/index.ts";
import { ContinuousDocumentView } from "./continuous-document-view.ts";
import { addFullscreen } from "./fullscreen.ts";

const labels = documentLabels();
const onChange = vi.fn();
const value = (text: string, title = "Plan"): DocumentValue => ({
  title,
  sections: [{ id: "s1", type: "paragraph", text }],
});
let view: ContinuousDocumentView;

function show(shown = value("one"), editable = true): void {
  view = new ContinuousDocumentView({
    value: shown,
    labels,
    editable,
    bookmarks: undefined,
    acceptsValue: () => true,
    onChange,
  });
  document.body.replaceChildren(view.bar, view.element);
}
const button = (kind: string) => view.bar.querySelector<HTMLButtonElement>(`.text-document-${kind}`)!;

afterEach(() => {
  view.destroy();
  onChange.mockReset();
  history.replaceState(null, "", location.pathname + location.search);
});

it("has undo buttons in the bar only if the document can be edited", async () => {
  show();
  view.focus();
  await userEvent.keyboard("My ");
  expect([button("undo").disabled, button("redo").disabled]).toEqual([false, true]);
  button("download").focus();
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(view.value.title).not.toBe("My Plan");
  await userEvent.keyboard("{Control>}{Shift>}z{/Shift}{/Control}");
  expect(view.value.title).toMatch(/^M/);
  view.editable = false;
  view.render();
  expect([button("undo").hidden, view.core.readOnly, view.core.sectionControls]).toEqual([true, true, undefined]);
  const key = new KeyboardEvent("keydown", { key: "z", ctrlKey: true, bubbles: true, cancelable: true });
  expect(button("download").dispatchEvent(key)).toBe(true);
});

it("keeps changes from elsewhere while the user is composing", async () => {
  show();
  view.core.composing = true;
  view.receive(value("one, two"));
  expect(view.core.value.sections).toEqual(value("one").sections);
  view.core.composing = false;
  view.core.commit(value("zero, one"));
  expect(onChange).toHaveBeenCalledWith(value("zero, one, two"));
  expect(view.core.value).toEqual(value("zero, one, two"));
  // Nothing was composed in the end.
  const compose = (step: string) => view.core.element.dispatchEvent(new CompositionEvent(`composition${step}`));
  compose("start");
  view.receive(value("three"));
  compose("end");
  expect(view.core.value).toEqual(value("three"));
});

it("shows the default icon if the document's own can't be loaded, and allows removing it", async () => {
  show();
  view.onChooseIcon = vi.fn();
  view.onRemoveIcon = vi.fn();
  view.setIcon("data:image/png,nothing");
  await vi.waitFor(() => expect(view.iconImage.hidden).toBe(true));
  expect(view.iconRemoveButton.hidden).toBe(false);
  view.iconRemoveButton.click();
  expect(view.onRemoveIcon).toHaveBeenCalledOnce();
});

/** The view in a panel, of a document that can be shown in full screen */
function openPanel() {
  const panel = document.createElement("section");
  const body = document.createElement("div");
  panel.append(view.bar, body);
  body.append(view.element);
  document.body.replaceChildren(panel);
  const stack = { stack_id: 9 } as StackRecord;
  const open = { view, body, stack, context: { current: true } } as unknown as OpenTextDocument;
  return { body, extra: addFullscreen(open), panel };
}

it("opens in full screen and returns, with the same caret and address", async () => {
  show();
  history.replaceState(null, "", "#~/5");
  const { body, extra, panel } = openPanel();
  const caret = { anchor: { key: "s1", offset: 2 }, focus: { key: "s1", offset: 2 } };
  view.core.element.focus();
  view.core.restoreSelection(caret);

  button("expand").click();
  expect(location.hash).toBe(buildFolderLinkHash(9, "#~/5", 9));
  expect([view.overlay?.contains(view.bar), view.overlay?.contains(view.element)]).toEqual([true, true]);
  expect(button("expand").ariaLabel).toBe(labels.collapse);
  await userEvent.keyboard("{Escape}");
  expect([location.hash, view.overlay, [...panel.children]]).toEqual(["#~/5", null, [view.bar, body]]);
  expect([view.core.selection(), document.activeElement]).toEqual([caret, view.core.element]);

  button("expand").click();
  location.hash = "#~/5";
  await vi.waitFor(() => expect(view.overlay).toBeNull());
  button("expand").click();
  extra.destroy();
  expect([location.hash, document.querySelector(".text-document-overlay")]).toEqual(["#~/5", null]);
});

it("leaves the lists where they were, even after scrolling in full screen", async () => {
  show(value("line\n".repeat(200)));
  const { panel } = openPanel();
  Object.assign(panel.style, { height: "200px", overflow: "auto" });
  panel.scrollTop = 900;
  button("expand").click();
  view.overlay!.scrollTop += 100;
  await userEvent.keyboard("{Escape}");
  expect([view.overlay, panel.scrollTop]).toEqual([null, 900]);
});

it("shows in the panel what was last read and written in full screen, at the same position", async () => {
  const sections = Array.from({ length: 200 }, (_, index) => ({
    id: `s${index}`,
    type: "paragraph" as const,
    text: "line",
  }));
  show({ title: "Plan", sections });
  const { panel } = openPanel();
  Object.assign(panel.style, { height: "200px", overflow: "auto" });
  button("expand").click();
  const [read, written] = [view.core.element.children[100]!, view.core.element.children[103]!];
  read.scrollIntoView();
  view.overlay!.scrollTop -= 60;
  getSelection()!.collapse(written.firstChild, 2);
  button("expand").click();
  const { bottom, top } = panel.getBoundingClientRect();
  expect(read.getBoundingClientRect().top).toBeGreaterThan(top - 1);
  expect(written.getBoundingClientRect().bottom).toBeLessThan(bottom + 1);
});

it("keeps the line that is being written or read in full screen in place while others add lines above it", () => {
  const lines = (from: number) =>
    Array.from({ length: 200 - from }, (_, index) => ({
      id: `s${from + index}`,
      type: "paragraph" as const,
      text: "line",
    }));
  const receive = (from: number) => view.receive({ title: "Plan", sections: lines(from) });
  show({ title: "Plan", sections: lines(100) });
  openPanel();
  button("expand").click();
  const topOf = (id: string) => view.core.element.querySelector(`[data-section=${id}]`)!.getBoundingClientRect().top;
  getSelection()!.collapse(view.core.element.querySelector("[data-section=s103]")!.firstChild, 2);
  const written = topOf("s103");
  receive(90);
  expect(topOf("s103")).toBeCloseTo(written);
  view.overlay!.scrollTop += 1500;
  const read = topOf("s150");
  receive(60);
  expect(topOf("s150")).toBeCloseTo(read);
});
