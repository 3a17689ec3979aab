/** Finds in the markup of any page what the page says about itself. The markup comes from outside and can be anything. */

export interface PageHead {
  title: string;
  description: string;
  /** With "," between them. */
  keywords: string;
  /** Addresses of the page's icons, the one that suits a list best first. */
  icons: string[];
}

/** The named characters from 160 to 255. */
const LATIN_NAMES =
  "nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml";

const NAMED = new Map([
  ...LATIN_NAMES.split(" ").map((name, index): [string, string] => [name, String.fromCharCode(160 + index)]),
  ..."amp & lt < gt > quot \" apos ' ndash – mdash — lsquo ‘ rsquo ’ sbquo ‚ ldquo “ rdquo ” bdquo „ hellip … bull • euro € trade ™ lsaquo ‹ rsaquo › OElig Œ oelig œ Scaron Š scaron š"
    .split(/ (?=[a-zA-Z]+ )/)
    .map((pair) => pair.split(" ") as [string, string]),
]);

function plainText(markup: string): string {
  return markup
    .replace(/&(?:#x([0-9a-f]{1,6})|#(\d{1,7})|([a-z][a-z0-9]{1,9}));?/gi, (whole, hex, decimal, name) => {
      if (name) return NAMED.get(name) ?? whole;
      const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
      return code > 0 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff) ? String.fromCodePoint(code) : "";
    })
    .replace(/\s+/g, " ")
    .trim();
}

const TAG = /<(\/?[a-z][a-z0-9]*)((?:[^"'>]|"[^"]*"|'[^']*')*)>/iy;
const ATTRIBUTE = /([^\s"'<>/=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+)))?/g;
/** Their content is no markup. */
const TEXT_ELEMENTS = new Set(["title", "script", "style", "noscript", "template"]);

function attributesOf(source: string): Map<string, string> {
  const attributes = new Map<string, string>();
  for (const [, name = "", double, single, bare] of source.matchAll(ATTRIBUTE)) {
    const key = name.toLowerCase();
    if (!attributes.has(key)) attributes.set(key, plainText(double ?? single ?? bare ?? ""));
  }
  return attributes;
}

/** The elements of the head. Ends for good at the first thing that doesn't end, so its time grows with the length alone. */
function* headElements(html: string): Generator<{ name: string; attributes: string; text: string }> {
  let position = 0;
  while (true) {
    position = html.indexOf("<", position);
    if (position < 0) return;
    if (html.startsWith("<!--", position)) {
      position = html.indexOf("-->", position + 4);
      if (position < 0) return;
      continue;
    }
    if (!/^<\/?[a-z]/i.test(html.slice(position, position + 3))) {
      position++;
      continue;
    }
    TAG.lastIndex = position;
    const [tag = "", written = "", attributes = ""] = TAG.exec(html) ?? [];
    const name = written.toLowerCase();
    if (!tag || name === "body" || name === "/head") return;
    position += tag.length;
    let text = "";
    if (TEXT_ELEMENTS.has(name)) {
      const end = html.slice(position).search(new RegExp(`</${name}`, "i"));
      if (end < 0) return;
      text = html.slice(position, position + end);
      position += end;
    }
    yield { name, attributes, text };
  }
}

/** How well an icon suits a list, where it shows at 32 to 64 points: the smallest large enough, then the largest. */
function iconRank(rel: string, sizes: string, address: string): number {
  const size = Number.parseInt(sizes, 10) || (/apple-touch/.test(rel) ? 180 : /\.svg\b/i.test(address) ? 100 : 32);
  return size >= 64 ? size : 10_000 - size;
}

function completeAddress(reference: string | undefined, base: string): string {
  return reference && URL.canParse(reference, base) ? new URL(reference, base).href : "";
}

/** Reads the head of a page that stands at an address. */
export function readPageHead(html: string, address: string): PageHead {
  let title = "";
  const metas = new Map<string, string>();
  const icons: { address: string; rank: number }[] = [];
  for (const { name, attributes: source, text } of headElements(html)) {
    if (name === "title") title ||= plainText(text);
    if (name !== "meta" && name !== "link") continue;
    const attributes = attributesOf(source);
    if (name === "meta") {
      const key = (attributes.get("name") ?? attributes.get("property") ?? "").toLowerCase();
      const content = attributes.get("content");
      if (content && !metas.has(key)) metas.set(key, content);
      continue;
    }
    const rel = (attributes.get("rel") ?? "").toLowerCase();
    const icon = /(?:^|\s)(?:icon|apple-touch-icon(?:-precomposed)?)(?:$|\s)/.test(rel)
      ? completeAddress(attributes.get("href"), address)
      : "";
    if (icon) icons.push({ address: icon, rank: iconRank(rel, attributes.get("sizes") ?? "", icon) });
  }
  icons.sort((one, other) => one.rank - other.rank);
  return {
    title: title || (metas.get("og:title") ?? ""),
    description: metas.get("description") || (metas.get("og:description") ?? ""),
    keywords: metas.get("keywords") ?? "",
    icons: [...new Set([...icons.map((icon) => icon.address), completeAddress("/favicon.ico", address)])].filter(
      Boolean,
    ),
  };
}
