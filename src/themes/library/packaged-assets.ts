/**
 * The addresses of the files of built-in themes. They stay separate files, because otherwise every page would load all
 * pictures with its code.
 */
const files = import.meta.glob<string>(
  ["../../assets/themes/catalog.json", "../../assets/themes/*/{theme.dnv,screenshot.*,thumbnail.*}"],
  {
    eager: true,
    import: "default",
    query: "?no-inline&url",
  },
);

/** Maps a path in the folder of built-in themes, such as "dew/theme.dnv", to an address. */
export const packagedAssets: ReadonlyMap<string, string> = new Map(
  Object.entries(files).map(([path, address]) => [path.replace("../../assets/themes/", ""), address]),
);
