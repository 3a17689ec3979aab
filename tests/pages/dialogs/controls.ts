/** Buttons, sliders, menus and lists in all their variants: the second half of the page of dialogs. */
import { q } from "../../../src/core/q/index.ts";
import { Dialog } from "../../../src/core/ui/dialog.ts";
import { fill } from "../../../src/core/ui/fill.ts";
import { Menu } from "../../../src/core/ui/menu.ts";
import { buildPathButton, createNewFolderNameButton } from "../../../src/core/ui/path-buttons.ts";
import { pickFile } from "../../../src/core/ui/pick-file.ts";
import { AnchoredPopover, createPopoverFrame } from "../../../src/core/ui/popover.ts";
import { installTextarea } from "../../../src/core/ui/textarea.ts";
import { installToggle } from "../../../src/core/ui/toggle.ts";
import { installBasicTooltip } from "../../../src/core/ui/tooltip.ts";
import { installXyselect } from "../../../src/core/ui/xyselect.ts";

/**
 * Read once, when the module loads; changing the language takes a new load of the page.
 */
const isGerman = new URLSearchParams(location.search).get("lang") === "de";
/** Returns a text in the page's language. Names that only occur on this page aren't in the translation tables. */
const text = (english: string, german: string) => (isGerman ? german : english);

/**
 * The id must exist in the page's HTML. A missing one gives null despite the type, and the first
 * use of it throws.
 */
const part = (id: string) => document.getElementById(id)!;

/** Shows the last events of the controls. */
function note(...words: unknown[]): void {
  // Replaces the previous event, so only the latest one is visible.
  part("noted").textContent = words.join(" ");
}

/**
 * Twelve names in the same order in both languages, one for each place of the grid with three
 * columns and four rows.
 */
const MIXES = isGerman
  ? "Farbig nachbelichten,Farbig abwedeln,Abdunkeln,Differenz,Ausschluss,Hartes Licht,Aufhellen,Luminanz,Multiplizieren,Überlagern,Negativ multiplizieren,Weiches Licht"
  : "Color burn,Color dodge,Darken,Difference,Exclusion,Hard light,Lighten,Luminosity,Multiply,Overlay,Screen,Soft light";

function showSliders(): void {
  // Makes the three handlers of a slider, each noting its name and what it was given. `slice(0,
  // -1)` drops the last argument: a call with a, b and c notes a and b.
  const told = (name: string) => ({
    change: (...given: unknown[]) => note(name, "change", ...given.slice(0, -1)),
    commit: (...given: unknown[]) => note(name, "commit", ...given.slice(0, -1)),
    done: (...given: unknown[]) => note(name, "done", ...given.slice(0, -1)),
  });
  // The names are written before the sliders are created, because `nameOf` reads them back from
  // the page for their labels.
  part("reminders-name").textContent = text("Reminders", "Erinnerungen");
  part("brightness-name").textContent = text("Picture brightness", "Helligkeit des Bildes");
  part("theme-name").textContent = text("Look", "Aussehen");
  part("mix-name").textContent = text("Color mixing", "Farbmischung");
  for (const [index, name] of text("Dark,Dim,Light", "Dunkel,Gedämpft,Hell").split(",").entries()) {
    // Writes into existing elements: "#theme" needs at least three children, or this throws.
    part("theme").children[index]!.textContent = name;
  }
  // The places of the grid are created here, and have to exist before `xyselect` is called on it.
  part("mix").append(
    ...MIXES.split(",").map((name) =>
      Object.assign(document.createElement("span"), { className: "xyselect-place", textContent: name }),
    ),
  );

  q("#reminders").xyselect({ cols: 2, value: 1, autoSelect: true, ...told("switch") });
  // Turns a place on the line into a percentage with two slopes. Up to 50 a step is 2 %, so the
  // initial 36 reads 72 %. From there on a step is 4 %, so 75 reads 200 % and 99 reads 296 %. Both
  // formulas give 100 % at 50, so the line has no jump.
  const percent = (place: number) => `${place < 50 ? 2 * place : 4 * place - 100} %`;
  const nameOf = (id: string) => part(`${id}-name`).textContent;
  q("#brightness").xyselect({
    label: nameOf("brightness"),
    cols: 100,
    value: 36,
    autoSelect: true,
    text: percent,
    ...told("line"),
  });
  q("#theme").xyselect({ label: nameOf("theme"), cols: 3, value: 0, autoSelect: true, ...told("choice") });
  q("#mix").xyselect({ label: nameOf("mix"), cols: 3, rows: 4, value: "2,2", autoSelect: true, ...told("grid") });
}

const TRASH = `<svg class="glyph" viewBox="0 0 24 24" aria-hidden="true"><path d="M3 6h18M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2" /></svg>`;

/** Adds a menu to a button, with actions or, if one is `chosen`, with options. */
function bindMenu(button: HTMLElement, words: readonly string[], chosen?: string): void {
  // The label is the button's text at the time of this call; later changes to the button don't
  // reach it.
  const menu = new Menu(button, {
    label: button.textContent,
    role: chosen === undefined ? "menu" : "listbox",
    // Uses `menu`, which is assigned only when the constructor has returned, so it must not run
    // before that.
    fill(content) {
      for (const word of words) {
        // Each action gets a freshly parsed icon, since an element can only be in one place in the
        // document.
        const icon = chosen === undefined ? q(TRASH).get()[0] : undefined;
        const choose = () => {
          // The choice is kept in the parameter itself, so the next time the menu is filled, the
          // check against `chosen` marks the new option.
          if (chosen !== undefined) chosen = button.textContent = word;
          note("menu", word);
        };
        content.append(
          menu.makeItem(word, choose, { icon, chosen: chosen === undefined ? undefined : word === chosen }),
        );
      }
    },
  });
  menu.bind();
}

/** Adds a list to a field, which keeps the focus while the user clicks in the list. */
function bindList(field: HTMLInputElement): void {
  const popover = new AnchoredPopover();
  const { frame, scroll } = createPopoverFrame("folders", text("Folders", "Ordner"));
  const folders = ["Besichtigungen", "Umzug & Behörden", "Dresden", "Reading pile", "Altbau", "Mit Balkon", "Rezepte"];
  scroll.classList.add("menu");
  for (const [index, label] of folders.entries()) {
    // `!index` is true for 0 alone, so the first folder starts out selected.
    const row = buildPathButton({ label, meta: `Home / Flat hunt / Leipzig / ${label}`, selected: !index });
    row.dataset["folderId"] = String(index + 1);
    row.addEventListener("click", () => {
      field.value = label;
      popover.close();
    });
    scroll.append(row);
  }
  scroll.append(createNewFolderNameButton({ label: "Wohnungen", kind: text("Suggested", "Vorschlag") }));
  // Pressing the mouse would normally take the focus from the field. Its blur handler would then
  // close the list before the click reaches a row.
  frame.addEventListener("mousedown", (event) => event.preventDefault());
  field.after(frame);
  field.addEventListener("focus", () => popover.open(frame, field));
  field.addEventListener("blur", () => popover.close());
  field.addEventListener("keydown", ({ key }) => key === "Escape" && popover.close());
  // Scroll events of inner elements don't bubble. Capturing on the document catches them too, so
  // the list can follow its field in any scrolled container.
  document.addEventListener("scroll", popover.boundViewportPosition, true);
}

/** Opens a dialog that contains a menu and a field. */
function openDialog(): void {
  // The markup contains no texts. They are added below as plain text, so names with special
  // characters aren't parsed as HTML.
  const frame = q(
    `<section><h2></h2><p></p><input class="textInputBox promptWindowText captureFocus" aria-label="Folder" /><div class="promptButtons"><button type="button" class="button aside plain captureFocus"></button><button type="button" class="button captureFocus"></button><button type="button" class="button primary captureFocus"></button></div></section>`,
  );
  frame.find("h2").plainText(text("Move three bookmarks", "Drei Lesezeichen verschieben"));
  // "&" has a meaning in HTML and "$1" in replacement patterns, which makes this name a test of
  // whether both appear unchanged.
  const name = "Umzug & $1 Behörden";
  frame.find("p").plainText(fill(text("They lie in “{name}” now.", "Sie liegen jetzt in „{name}“."), { name }));
  // The order follows the markup: the button at the side, the plain one, then the primary one.
  const [more, cancel, move] = frame.find("button").get();
  more!.textContent = text("More", "Mehr");
  cancel!.textContent = text("Cancel", "Abbrechen");
  move!.textContent = text("Move", "Verschieben");
  const dialog = new Dialog(frame.get()[0]!).open();
  cancel!.addEventListener("click", () => dialog.dismiss());
  move!.addEventListener("click", () => {
    note("moved");
    dialog.close();
  });
  // Comes after the button has its text, which becomes the menu's label.
  bindMenu(more!, text("Copy instead,Remove them", "Stattdessen kopieren,Lesezeichen entfernen").split(","));
  bindList(frame.find("input").get()[0]!);
}

/** Functions that open the examples, by the labels of their buttons */
export const controlOpeners = {
  dialog: openDialog,
  // Waits for the user's choice and notes the names of all chosen files.
  file: async () =>
    note("files", ...(await pickFile({ accept: ".html,.csv", multiple: true })).map((file) => file.name)),
};

/** Fills and binds the page's controls. */
export function showControls(): void {
  // The three installers add the methods that `showSliders` and the last lines of this function
  // call on `q`, so they have to run first.
  installXyselect();
  installToggle();
  installTextarea();
  // Replaces the tracking of the keyboard with one that ignores keys and always reports keyboard
  // navigation. The controller of the signal isn't kept, so nothing ends the tooltips while the
  // page is open.
  const keyboard = { keydown() {}, keyup() {}, reset() {}, isKeyboardNavigationActive: () => true };
  installBasicTooltip(keyboard, new AbortController().signal);
  showSliders();
  const actions = text("Rename,Duplicate,Delete the folder", "Umbenennen,Duplizieren,Ordner löschen").split(",");
  part("actions").textContent = text("Actions", "Aktionen");
  bindMenu(part("actions"), actions);
  // The languages are listed under their own names, which need no translation.
  bindMenu(part("language"), ["English", "Deutsch", "Français", "Español"], isGerman ? "Deutsch" : "English");
  part("language").textContent = isGerman ? "Deutsch" : "English";
  bindList(part("folder") as HTMLInputElement);
  // Notes the new state and whether the user caused the change.
  q("#pin").toggle((on, fromUser) => note("toggle", on, fromUser));
  q("#notes").textarea();
}
