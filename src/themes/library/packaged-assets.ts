/** Where the build serves the files of our themes: they stay files, or each page would load all their pictures with its code. */
const files = import.meta.glob<string>(
  ["../../assets/themes/catalog.json", "../../assets/themes/*/{theme.dnv,screenshot.*,thumbnail.*}"],
  {
    eager: true,
    import: "default",
    query: "?no-inline&url",
  },
);

/** From a path within the folder of the catalog, such as "dew/theme.dnv", to an address. */
export const packagedAssets: ReadonlyMap<string, string> = new Map(
  Object.entries(files).map(([path, address]) => [path.replace("../../assets/themes/", ""), address]),
);
