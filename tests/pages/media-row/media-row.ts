/**
 * The row of a player in all its states, with small simulated players: `npx vite tests/pages/media-row`. "?dim" and
 * "?light" choose a theme, "?lang=de" a language. A player that never reports anything gets its buttons after 22
 * seconds.
 */
import "../../../src/core/styles/base.css";
import "../../../src/details/form/index.ts";
import { installPagePlugins } from "../../../src/core/page-plugins/index.ts";
import { setLanguage } from "../../../src/core/texts/index.ts";
import { makeElement } from "../../../src/core/ui/index.ts";
import { createEmbedSkeleton, showEmbedLoadActions } from "../../../src/media/embeds/embed-frame.ts";
import { createEmbedContainer, defineEmbedProvider } from "../../../src/media/embeds/index.ts";
import { showWidgetConsentDialog } from "../../../src/media/row/consent-dialog.ts";
import type { EmbedSkeleton } from "../../../src/media/types/index.ts";

const choices = new URLSearchParams(location.search);
for (const theme of ["dim", "light"]) {
  for (const { classList } of [document.documentElement, document.body]) classList.toggle(theme, choices.has(theme));
}
// Awaited before the rows are made, so the language is set when their texts are built.
await setLanguage(
  { language: choices.get("lang") ?? "en", modified: Date.now() },
  { writeLocal: false, writeCookie: false },
);
installPagePlugins();
document.body.style.cssText =
  "display: flex; flex-wrap: wrap; align-items: start; gap: 20px; padding: 20px; overflow: auto";

const FILM: EmbedSkeleton = { shape: "video", ratio: "16/9", maxHeight: 280 };

/** Returns an element with the same width as in a link's details. */
function place(title: string): HTMLElement {
  const sheet = makeElement("section", "linkDetails");
  sheet.style.cssText = "width: 308px; padding: 16px; border-radius: 14px; background: var(--paper)";
  const row = makeElement("div", "linkDetailsRow linkDetailsEmbed");
  sheet.append(makeElement("p", "", title), row);
  document.body.append(sheet);
  // The row is already in the document when it is returned; callers fill it afterwards.
  return row;
}

/** Returns a provider whose player reports after a second, or never. */
function provider(skeleton: EmbedSkeleton, answers: boolean) {
  // The script runs inside the frame and posts to its parent after one second. Without it the
  // frame still loads and shows its heading, but sends no message.
  const script = answers ? `setTimeout(() => parent.postMessage({ type: "ready" }, "*"), 1000)` : "";
  return defineEmbedProvider({
    name: "Lichtspiel",
    patterns: [],
    skeleton: () => skeleton,
    readiness: { origin: location.origin, ready: ({ type }) => type === "ready" },
    load: async () => ({
      build() {
        const element = document.createElement("iframe");
        element.srcdoc = `<body style="background: steelblue; color: white"><h1>Lichtspiel</h1><script>${script}</script>`;
        return { element };
      },
    }),
  });
}

/**
 * Each call makes its own row, and the choice is only written to the console.
 */
const question = (title: string, name: string, direct: boolean) =>
  showWidgetConsentDialog(place(title), { name, direct, onChoose: (choice) => console.log(choice) });
question("The question", "Lichtspiel", false);
question("For a file", choices.get("lang") === "de" ? "Dieses Video" : "this video", true);

for (const [title, answers] of [
  ["It answers", true],
  ["It says nothing", false],
] as const) {
  const row = place(title);
  // Calls itself on a retry: the old container is destroyed first, then a new one is built in the
  // same row. The callback uses built, so it can't run before createEmbedContainer() has returned.
  const build = () => {
    const url = "https://films.example.org/";
    const built = createEmbedContainer(row, provider(FILM, answers), "1", () => true, {
      url,
      onRetry() {
        built.destroy();
        build();
      },
    });
  };
  build();
}

/**
 * No container is created here, so the ratio and the class for the size are set by hand before the
 * buttons are added.
 */
const failed = place("It failed");
failed.style.setProperty("--embed-ratio", "16/9");
failed.classList.add("embed-sized");
showEmbedLoadActions(failed, { url: "https://films.example.org/", onRetry: () => {} });

for (const [shape, height] of [
  ["video", 173],
  ["audio", 152],
  ["audio-list", 352],
  ["post", 320],
  ["board", 300],
] as const) {
  const row = place(shape);
  // Assigning cssText replaces the whole inline style. The fixed height needs the other two
  // values, which lift the limit and the ratio that a style sheet may set for the row.
  row.style.cssText = `height: ${height}px; max-height: none; aspect-ratio: auto`;
  row.append(createEmbedSkeleton({ shape }));
}
