/** The sample bookmarks for new accounts. Pages translate the names of the folders. */

const FOLDERS: readonly (readonly [name: string, links: readonly (readonly [title: string, address: string])[]])[] = [
  [
    "[[Reading =smpred]]",
    [
      ["Wikipedia", "https://www.wikipedia.org/"],
      ["Project Gutenberg", "https://www.gutenberg.org/"],
      ["Standard Ebooks", "https://standardebooks.org/"],
      ["Open Library", "https://openlibrary.org/"],
    ],
  ],
  [
    "[[Travel =smptra]]",
    [
      ["OpenStreetMap", "https://www.openstreetmap.org/"],
      ["Wikivoyage", "https://www.wikivoyage.org/"],
      ["UNESCO World Heritage", "https://whc.unesco.org/"],
    ],
  ],
  [
    "[[Museums =smpmus]]",
    [
      ["Rijksmuseum", "https://www.rijksmuseum.nl/"],
      ["Museo del Prado", "https://www.museodelprado.es/"],
      ["The Met", "https://www.metmuseum.org/"],
      ["Europeana", "https://www.europeana.eu/"],
    ],
  ],
  [
    "[[Sky and earth =smpsky]]",
    [
      ["ESA", "https://www.esa.int/"],
      ["NASA Image Library", "https://images.nasa.gov/"],
      ["World Meteorological Organization", "https://wmo.int/"],
      ["Encyclopedia of Life", "https://eol.org/"],
    ],
  ],
];

/** A bookmark file in the format of browsers */
export const SAMPLE_BOOKMARKS = `<!DOCTYPE NETSCAPE-Bookmark-file-1>
<META HTTP-EQUIV="Content-Type" CONTENT="text/html; charset=UTF-8">
<TITLE>Bookmarks</TITLE>
<H1>Bookmarks</H1>
<DL><p>
${FOLDERS.map(
  ([name, links]) => `    <DT><H3>${name}</H3>
    <DL><p>
${links.map(([title, address]) => `        <DT><A HREF="${address}">${title}</A>`).join("\n")}
    </DL><p>`,
).join("\n")}
</DL><p>
`;
