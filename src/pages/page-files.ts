/**
 * The markup, styles and scripts of all screens, each loaded when its screen is first shown. The lists are read from
 * the folders of `src/pages/` when the pages are built: a new screen is a new folder. What a screen's script imports
 * may lie in folders below it.
 */
import type { RouteAction } from "../core/routing/route.ts";

/** Files of one kind, by folder and name without their ending. */
export interface PageFileMap<Content> {
  /** Every file as "folder/name". */
  readonly keys: readonly string[];
  /** Loads a file; one that isn't there rejects with the code "MODULE_NOT_FOUND". */
  load(folder: string, name: string): Promise<Content>;
}

type Loader<Content> = () => Promise<Content>;

function pageFileMap<Content>(kind: string, files: Record<string, Loader<Content>>): PageFileMap<Content> {
  const loaders = new Map(
    Object.entries(files).map(([path, load]) => [
      path
        .split("/")
        .slice(-2)
        .join("/")
        .replace(/\.\w+$/, ""),
      load,
    ]),
  );
  return {
    keys: [...loaders.keys()],
    async load(folder, name) {
      const load = loaders.get(`${folder}/${name}`);
      if (load) return load();
      const error = new Error(`There is no page file "${folder}/${name}${kind}".`);
      throw Object.assign(error, { code: "MODULE_NOT_FOUND" });
    },
  };
}

/** Markup texts, as written: with their translation markers. */
export const pageMarkup = pageFileMap(
  ".html",
  import.meta.glob<string>("./*/*.html", { query: "?raw", import: "default" }),
);

/** Style texts; `insertStyles` shows one. */
export const pageStyles = pageFileMap(
  ".css",
  import.meta.glob<string>("./*/*.css", { query: "?inline", import: "default" }),
);

/** Scripts, with the actions that the route table names. */
export const pageScripts = pageFileMap(
  ".ts",
  import.meta.glob<Record<string, RouteAction>>(["./*/*.ts", "!./*/*.test.ts"]),
);

/**
 * Puts a style text into the page body, as the element "injected-css". Whoever wants to keep the element gives it an id
 * of its own, which tells it apart from the next one.
 */
export function insertStyles(text: string): HTMLStyleElement {
  const style = document.createElement("style");
  style.id = "injected-css";
  style.textContent = text;
  document.body.append(style);
  return style;
}
