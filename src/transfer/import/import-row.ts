/**
 * The line for importing a file on the page "Data" of the settings. During an import, it replaces the rest of the page.
 */
import "../../core/ui/progress-track.css";
import "./import-row.css";
import { q } from "../../core/q/index.ts";
import { currentLanguage, lang } from "../../core/texts/index.ts";
import {
  addButtonRow,
  fill,
  makeElement,
  makeGlyph,
  makeSettingsButton,
  pickFile,
  type SettingsRow,
} from "../../core/ui/index.ts";
import { isPublicPage } from "../../server/state/index.ts";
import type { LeftOutReason } from "../read-bookmarks.ts";
import type { BookmarkFileImport, BookmarkImportProgress, ImportState } from "./bookmark-file-import.ts";

const KINDS = ".html,.htm,.csv,.tsv,.txt,.zip";
/** The maximum number of names to list */
const MAX_NAMES = 200;

const REASONS: Record<LeftOutReason, string> = {
  "no-address": "[[It has no address. =imnoad]]",
  "unreadable-address": "[[Its address can’t be read. =imunad]]",
  "long-address": "[[Its address is too long. =imload]]",
};

/** A number with its noun. The number has its own class. */
function countOf(count: number, one: string, many: string, className: string): HTMLElement {
  const holder = makeElement("span");
  const [before = "", after = ""] = lang(count === 1 ? one : many).split("{count}");
  holder.append(before, makeElement("span", className, count.toLocaleString(currentLanguage())), after);
  return holder;
}

/** Describes what was imported in one sentence. */
function makeResult({ imported_bookmarks, imported_folders }: BookmarkImportProgress): HTMLElement {
  const places: Record<string, HTMLElement> = {
    "{bookmarks}": countOf(
      imported_bookmarks,
      "[[{count} bookmark =imoneb]]",
      "[[{count} bookmarks =immanb]]",
      "imported-bookmarks-count",
    ),
    "{folders}": countOf(
      imported_folders,
      "[[{count} folder =imonef]]",
      "[[{count} folders =immanf]]",
      "imported-folders-count",
    ),
  };
  const sentence = lang("[[{bookmarks} and {folders} imported. =imresu]]");
  const result = makeElement("p", "importResult");
  result.role = "status";
  result.append(...sentence.split(/(\{\w+\})/).map((part) => places[part] ?? part));
  return result;
}

/** A list that expands below its heading, with items that need the user's attention */
function makeList(one: string, many: string, entries: readonly { name: string; reason: string }[]): HTMLElement {
  const list = makeElement("details", "importLeftOut");
  list.open = entries.length <= 5;
  const count = entries.length.toLocaleString(currentLanguage());
  const summary = makeElement("summary", "captureFocus", fill(lang(entries.length === 1 ? one : many), { count }));
  summary.append(makeGlyph("m6 9 6 6 6-6"));
  const names = makeElement("ul");
  for (const { name, reason } of entries.slice(0, MAX_NAMES)) {
    const line = makeElement("li");
    line.append(makeElement("span", "", name), makeElement("small", "", lang(reason)));
    names.append(line);
  }
  const rest = entries.length - MAX_NAMES;
  if (rest > 0) {
    const more = fill(lang("[[And {count} more. =immore]]"), { count: rest.toLocaleString(currentLanguage()) });
    names.append(makeElement("li", "", more));
  }
  list.append(summary, names);
  return list;
}

class ImportPanel {
  readonly element = makeElement("section", "importPanel");
  readonly #importer: BookmarkFileImport;
  #percent: HTMLElement | undefined;
  #track: HTMLElement | undefined;

  constructor(importer: BookmarkFileImport) {
    this.#importer = importer;
  }

  show({ leftOut, phase, progress, shortened }: ImportState): void {
    if (phase === "running" && this.#track) {
      this.#advance(progress);
      return;
    }
    const hadFocus = this.element.contains(document.activeElement);
    this.#percent = this.#track = undefined;
    this.element.replaceChildren();
    if (phase === "idle") return;
    this.element.append(makeElement("h4", "importFile", progress.file_name));
    if (phase === "running") this.#addProgress(progress);
    else {
      this.element.append(makeResult(progress));
      const left = leftOut.map(({ name, reason }) => ({ name, reason: REASONS[reason] }));
      const cut = shortened.map((name) => ({ name, reason: "[[Its texts were too long. =imtext]]" }));
      if (left.length)
        this.element.append(makeList("[[{count} was left out =imlefo]]", "[[{count} were left out =imleft]]", left));
      if (cut.length)
        this.element.append(makeList("[[{count} was shortened =imshoo]]", "[[{count} were shortened =imshor]]", cut));
      const label = "[[Import another file … =imothe]]";
      const again = makeSettingsButton({ label, press: () => chooseFile(this.#importer) });
      again.classList.add("importFileButton");
      this.element.append(again);
    }
    const controls = q(this.element).find(".captureFocus").captureFocus();
    if (hadFocus || phase === "running") controls.smartFocus({ preventScroll: true });
  }

  #addProgress(progress: BookmarkImportProgress): void {
    const percent = makeElement("p", "importPercent", "0%");
    const track = makeElement("div", "progress-track");
    percent.ariaHidden = "true";
    Object.assign(track, {
      role: "progressbar",
      ariaLabel: lang("[[Import =imimpo]]"),
      ariaValueMin: "0",
      ariaValueMax: "100",
    });
    track.append(makeElement("div"));
    const text = makeElement(
      "p",
      "importText",
      lang("[[You can hide this window. The import will continue. =imhide]]"),
    );
    const cancel = makeSettingsButton({
      label: "[[Cancel =b4995d]]",
      press: () => this.#importer.confirmLeaveImport(),
    });
    cancel.classList.add("cancelImport");
    this.element.append(percent, track, text, cancel);
    this.#percent = percent;
    this.#track = track;
    this.#advance(progress);
  }

  #advance({ completed_items, total_items }: BookmarkImportProgress): void {
    const percent = total_items ? Math.floor((completed_items / total_items) * 100) : 0;
    this.#track!.ariaValueNow = String(percent);
    (this.#track!.firstElementChild as HTMLElement).style.width = this.#percent!.textContent = `${percent}%`;
  }
}

async function chooseFile(importer: BookmarkFileImport): Promise<void> {
  const [file] = await pickFile({ accept: KINDS });
  if (file) await importer.startFileImport(file);
}

/** The line with its button, and the view that replaces the page during an import */
export function importRow(importer: BookmarkFileImport): SettingsRow {
  return {
    page: "import",
    group: "in",
    place: 10,
    isShown: () => !isPublicPage(),
    mount(holder, signal) {
      const { buttons } = addButtonRow(
        holder,
        { name: "[[Bookmarks from a file =imfile]]", hint: "[[Exported from a browser or another program. =imfilh]]" },
        { label: "[[Choose … =imchoo]]", press: () => chooseFile(importer) },
      );
      buttons[0]!.classList.add("importFileChoice");
      const panel = new ImportPanel(importer);
      holder.append(panel.element);
      const page = holder.closest(".page");
      const follow = (state: ImportState) => {
        page?.classList.toggle("no-import", state.phase === "idle");
        page?.classList.toggle("import-in-progress", state.phase === "running");
        page?.classList.toggle("import-complete", state.phase === "complete");
        panel.show(state);
      };
      importer.follow(follow, signal);
      // The user has seen the result of the last import.
      holder.addEventListener("activated", () => importer.reset());
    },
    mayLeave: async () => !(await importer.confirmLeaveImport()),
  };
}
