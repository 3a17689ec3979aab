/**
 * The bookmark form: the details of a link, the same for users who may only read it, and the form for a new link: `npx
 * vite tests/pages/details`. "?dim" and "?light" choose a theme, "?lang=de" a language, and "?reduced" turns motion
 * off. Saving always fails; moving takes a second.
 */
import "./details.css";
import { installBookmarks } from "../../../src/bookmarks/index.ts";
import { optimizeUploadIconBlob, withErrorMessage } from "../../../src/core/images/index.ts";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { setLanguage } from "../../../src/core/texts/index.ts";
import { pickFile } from "../../../src/core/ui/index.ts";
import {
  detailsHooks,
  LinkDetailsEditor,
  type LinkDetailsEditorOptions,
  type SharedAddress,
  type TagSuggestionAnswer,
} from "../../../src/details/form/index.ts";
import { SlidePanel, showActionNotice, toggleSlidePanel } from "../../../src/details/panels/index.ts";
import type { FolderRecommendationRequest } from "../../../src/suggestions/index.ts";
import { sampleFolders } from "../navigator/sample-folders.ts";

const parameters = new URLSearchParams(location.search);
const isGerman = parameters.get("lang") === "de";
/**
 * Stands in for the time that a server would need, in milliseconds.
 */
const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

installPagePlugins();
installBookmarks();
for (const theme of ["dim", "light"]) {
  for (const element of [document.documentElement, document.body]) {
    // The second argument forces the class on or off by the mere presence of the parameter, so
    // "?dim=0" also turns it on. Both elements get it, the root and the body.
    element.classList.toggle(theme, parameters.has(theme));
  }
}
document.body.classList.toggle("reducedMotion", parameters.has("reduced"));
// Awaited before any form is built, so that the forms find their texts in the chosen language.
await setLanguage(
  { language: parameters.get("lang") ?? "en", modified: 1 },
  { writeLocal: false, writeCookie: false, applyDom: true },
);

/**
 * A minimal panel that serves for both sharing and reminders. The type argument says what
 * `initPanel` receives: one address with its title.
 */
class SmallPanel extends SlidePanel<[SharedAddress]> {
  protected readonly templateHtml = `<div class="slidePanel"><div class="slidePanelBody">
    <div class="slidePanelLine"><h3>[[Share =d6a0e9]]</h3></div>
    <div class="slidePanelLine"><input class="textInputBox"><button type="button" class="button">OK</button></div></div></div>`;

  protected override initPanel({ title, url }: SharedAddress): void {
    // The template has to exist by the time this runs, since the field and the button are looked
    // up in it.
    const field = this.template!.querySelector("input")!;
    field.value = `${title} ${url}`;
    field.ariaLabel = "Text";
    this.template!.querySelector("button")!.addEventListener("click", () => this.close());
  }
}
// Replaces the loading of the real panel. The delay of 600 ms makes the state between click and
// panel visible, and each call returns a new panel.
detailsHooks.loadSharePanel = async () => {
  await pause(600);
  return new SmallPanel();
};
/**
 * Created once, outside the click handler, so that each click toggles the same panel.
 */
const reminder = new SmallPanel();

const answer: TagSuggestionAnswer = {
  savedTags: [
    { tag: "leipzig", label: "leipzig", count: 23 },
    { tag: "umzug", label: "umzug", count: 14 },
    { tag: "wg-zimmer", label: "wg-zimmer", count: 1 },
    { tag: "balcony", label: "balcony", count: 4 },
    { tag: "zu lesen", label: "zu lesen", count: 9 },
  ],
  suggestedTags: [
    { tag: "erker", label: "erker", source: "Title" },
    { tag: "schleußig", label: "schleußig", source: "Page" },
  ],
};
/**
 * Returns the same tags for every request, whatever the form contains, after a short delay.
 */
const tagSuggestions = {
  request: async () => {
    await pause(150);
    return answer;
  },
};

/**
 * The details and the form for a new link both use this list of folders.
 */
const locations = sampleFolders(isGerman ? "Startseite" : "Home", false);
const values = {
  title: "Altbau, bay window",
  url: "https://wohnwinkel.de/altbau-erker?raum=3&stadt=leipzig",
  description: "Third floor, 74 m², oak floors and morning light in the kitchen.",
  tags: "altbau balcony viewing",
  notes: "",
  icon: `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 20"><path fill="#d65f3b" d="M0 0h20v20H0z"/><path fill="#fff" d="M7 16V8a3 3 0 0 1 6 0v8z"/></svg>')}`,
};
/**
 * Only the fields that the notice about a move is given here. It isn't a complete bookmark, hence
 * the cast where it is passed on.
 */
const record = {
  stack_id: 5,
  parent_id: 42,
  order_id: 1,
  is_url: 1,
  nickname: values.title,
  value: values.url,
} as const;

/**
 * Builds a list panel on the board and puts an editor in it. The options are spread after
 * `values`, so a caller's own values replace the samples, as the link into a folder does below.
 */
function addDetails(options: LinkDetailsEditorOptions, label: string): LinkDetailsEditor {
  const panel = document.createElement("section");
  panel.className = "menuList bookmark";
  panel.ariaLabel = label;
  const body = document.createElement("div");
  body.className = "listPH";
  panel.append(body);
  document.querySelector(".board")!.append(panel);
  return new LinkDetailsEditor({ values, ...options }).appendTo(body);
}

const details = addDetails(
  {
    stackId: 5,
    parentId: 42,
    tagSuggestions,
    location: {
      locations,
      selectedFolderId: 42,
      // Simulates a move that takes a second. A new folder named "fail" makes it throw, to show
      // how the form handles an error. Any other move shows the notice and returns the new parent
      // as the selection, with the name of the new folder cleared: a move to 42 gives
      // `selectedFolderId` 42.
      async onChange(place) {
        await pause(1000);
        if (place.newFolderName === "fail") throw new Error("The server said no.");
        showActionNotice(record as never, isGerman ? "Lesezeichen verschoben" : "Bookmark moved");
        return { selectedFolderId: place.parentId, virtualFolderNames: [], newFolderName: "" };
      },
    },
    async onChooseIcon() {
      // Without a chosen file, `file` is undefined, the icon is never prepared and the old one
      // stays.
      const [file] = await pickFile({ accept: "image/*" });
      const icon = file && (await withErrorMessage(optimizeUploadIconBlob)(file));
      // `details` is used inside its own options. That works because this runs only on a user's
      // action, long after the constant is assigned.
      if (icon) details.setIcon(URL.createObjectURL(icon));
    },
    actions: {
      // The bar hands over its own button, to which the panel is toggled. Both texts are empty, so
      // the panel's field contains just a space.
      onReminder: (_event, bar) => void toggleSlidePanel(bar.button("reminder")!, reminder, [{ url: "", title: "" }]),
    },
  },
  "Details",
);
/**
 * The form for users who may only read: nothing is editable, and the three named actions are
 * turned off.
 */
const toRead = addDetails({ editable: false, actions: { share: false, reminder: false, openId: false } }, "To be read");
const link = addDetails(
  {
    values: { ...values, url: "https://dovenix.example/#~/17", title: "What grows in shade" },
    // An address counts as a link into a folder if it contains "#~/". The sample address does, so
    // it gets a destination. Others give an empty text here and null for the folder link below.
    getDestination: (url) => (url.includes("#~/") ? "↪ Home / Balcony garden" : ""),
    actions: { openId: false, getFolderLink: (url) => (url.includes("#~/") ? ({} as never) : null) },
  },
  "A link into a folder",
);

/**
 * The editor for a new link sits in a real form, where its title and address fields get names for
 * submission.
 */
const form = document.createElement("form");
form.className = "floating";
document.querySelector(".board")!.append(form);
const recommendation: FolderRecommendationRequest | null = null;
/**
 * Unlike the other editors, this one has no `onChange` for its location, so choosing a folder here
 * triggers no simulated move.
 */
const added = new LinkDetailsEditor({
  values: { ...values, url: "about:config" },
  titleName: "title",
  urlName: "url",
  tagSuggestions,
  location: { locations, selectedFolderId: 0, showActions: false, recommendation },
  actions: { compact: true, openId: false },
}).appendTo(form);

// Variables of a module aren't global. This makes the editors available to the console and to
// scripts that drive the page.
Object.assign(window, { details, toRead, link, added, sampleFolders });
document.body.dataset["ready"] = "";
