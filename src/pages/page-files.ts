/**
 * The markup, styles and scripts of all screens, loaded when a screen is first shown. The lists are created from the
 * folders of `src/pages/` during the build, so a new folder is a new screen. Modules that a screen's script imports may
 * be in subfolders.
 */
import type { PageFileMap, RouteAction, ScreenFiles } from "../core/routing/index.ts";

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

export const screenFiles: ScreenFiles = {
  markup: pageFileMap(".html", import.meta.glob<string>("./*/*.html", { query: "?raw", import: "default" })),
  styles: pageFileMap(".css", import.meta.glob<string>("./*/*.css", { query: "?inline", import: "default" })),
  scripts: pageFileMap(".ts", import.meta.glob<Record<string, RouteAction>>(["./*/*.ts", "!./*/*.test.ts"])),
};
