/** Determines what a field of a table can be from its text. */
import topLevelDomains from "tlds" with { type: "json" };

const TOP_LEVEL: ReadonlySet<string> = new Set(topLevelDomains);

const LETTER = /\p{L}/u;
const SCHEMES = /^(?:https?|ftp|sftp|ssh|wss?|telnet):\/\//i;
const HOST = String.raw`(?:\[[\da-f:]+\]|localhost|\d{1,3}(?:\.\d{1,3}){3}|[^:/@]*[^:/@.])`;
const WHOLE = new RegExp(String.raw`^[a-z]+:\/\/(?:[^:@/]*(?::[^@/]*)?@)?${HOST}(?::\d+)?(?:\/.*)?$`, "is");
const FILE_HOST = new RegExp(`^${HOST}$`, "i");
const MAIL = /^[^\s@]+@[^\s@]+\.[^\s@.]+$/;

const MONTH =
  "(?:January|February|March|April|May|June|July|August|September|October|November|December|Jan|Feb|Mar|Apr|Jun|Jul|Aug|Sep|Oct|Nov|Dec)";
const DAY = String.raw`\d{1,2}(?:st|nd|rd|th)?`;
const DATES = [
  String.raw`\d{4}-\d\d-\d\d`,
  String.raw`\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d+)?Z`,
  String.raw`\d{4}/\d\d/\d\d`,
  String.raw`\d{4}\.\d\d\.\d\d`,
  String.raw`\d{1,2}/\d{1,2}/\d{2,4}`,
  String.raw`\d{1,2}-\d{1,2}-\d{2,4}`,
  String.raw`\d{1,2}\.\d{1,2}\.\d{2,4}`,
  String.raw`${MONTH}\s+${DAY},\s+\d{4}`,
  String.raw`${DAY}\s+${MONTH},?\s+\d{4}`,
  String.raw`\d{4}-${MONTH}-\d{1,2}`,
  String.raw`\d{4}-\d\d-\d\d \d\d:\d\d:\d\d`,
];
const DATE = new RegExp(`^(?:${DATES.join("|")})$`, "i");

const BOOLEANS: ReadonlySet<string> = new Set(["yes", "no", "1", "0", "on", "off", "true", "false"]);

export class CsvDataValidator {
  /** Whether a text is an address with a web scheme, or a host in an existing top-level domain */
  isValidUrl(text: string): boolean {
    if (/^mailto:/i.test(text)) return MAIL.test(text.slice("mailto:".length));
    if (/^file:\/\//i.test(text)) {
      const rest = text.slice("file://".length);
      return !rest || rest.startsWith("/") || FILE_HOST.test(rest.split("/", 1)[0]!);
    }
    const scheme = SCHEMES.exec(text)?.[0];
    if (scheme && text.slice(scheme.length).split("@").length > 2) return false;
    if (scheme !== undefined && WHOLE.test(text)) return true;
    return (scheme !== undefined || !MAIL.test(text)) && this.#hasKnownHost(text);
  }

  isValidName(text: string): boolean {
    return this.#isWords(text);
  }

  isValidFolder(text: string): boolean {
    return this.#isWords(text);
  }

  isValidTags(text: string): boolean {
    return /[,\t]/.test(text) && this.#isWords(text);
  }

  isValidDescription(text: string): boolean {
    return text.length > 35 && text.trim().split(/ +/).length > 7 && this.#isWords(text);
  }

  isDate(text: string): boolean {
    return DATE.test(text.trim()) && !this.isValidUrl(text);
  }

  isBoolean(text: string): boolean {
    return BOOLEANS.has(text.trim().toLowerCase());
  }

  isNumeric(text: string): boolean {
    return text.trim() !== "" && !Number.isNaN(Number(text)) && !this.isBoolean(text);
  }

  #isWords(text: string): boolean {
    return LETTER.test(text) && !this.isValidUrl(text) && !this.isDate(text);
  }

  #hasKnownHost(text: string): boolean {
    const place = text.slice(text.lastIndexOf("@") + 1);
    const authority = /^[^/?#]+/.exec(place)?.[0] ?? "";
    const port = /:(\d+)$/.exec(authority);
    if (port && Number(port[1]) > 65_535) return false;
    const host = port ? authority.slice(0, port.index) : authority;
    // A sentence may end like a host.
    if (/\s/.test(host)) return false;
    if (/^localhost$/i.test(host)) return true;
    if (/^\d+(?:\.\d+){3}$/.test(host)) return host.split(".").every((part) => Number(part) <= 255);
    if (host.startsWith("[") && host.endsWith("]"))
      return /^(?:[\da-f]{0,4}:){2,7}[\da-f]{0,4}$/i.test(host.slice(1, -1));
    const labels = host.split(".");
    return labels.length > 1 && labels.every(Boolean) && TOP_LEVEL.has(labels.at(-1)!.toLowerCase());
  }
}
