/** Members that read and write styles, show and hide */
import { entriesOf, isObject } from "./chain.ts";
import type { QChain } from "./index.ts";
import { alwaysQueued, defineMembers } from "./plugin.ts";
import { q } from "./q.ts";
import { dasherize } from "./texts.ts";

type StyleValue = string | number;
type Transform = Record<string, StyleValue>;
/** Styles by name, "backgroundColor" or "background-color". Numbers become pixels if the style accepts a length. */
type Styles = Record<string, StyleValue | Transform>;

declare module "./index.ts" {
  interface QChain<Entry> {
    /** The first entry's computed styles. */
    css(): CSSStyleDeclaration;
    /** The first entry's computed value of a style. */
    css(name: string | ((this: QChain<Entry>) => string)): string;
    /** Writes a style of every entry: `css("width", 10)`, `css("color", "red !important")`. */
    css(name: string, value: StyleValue | Transform): this;
    /** Writes several styles: `css({ opacity: 0.5, transform: { translateX: 10, scale: 2 } })`. */
    css(styles: Styles): this;
    /** Adds a style element with this text to the entries, and returns it. */
    style(text: string): HTMLStyleElement;
    /** Prevents selecting the entries' text. */
    noSelect(): this;
    /** Shows the entries. Adds the class "show" a moment later, so that they can fade in. */
    show(display?: string): this;
    /** Removes the class "show", and hides the entries after the time they need to fade out. */
    hide(milliseconds?: number, display?: string): this;
    /** Sets the source of an image, or the background image of any other element. */
    src(address: string): this;
    /** Sets the background image of every entry. */
    background(address: string): this;
  }
}

const UNITLESS = new Set([
  "column-count",
  "fill-opacity",
  "font-weight",
  "opacity",
  "orphans",
  "widows",
  "z-index",
  "zoom",
  "background-color",
]);
const UNITLESS_TRANSFORMS = new Set(["scale", "scaleX", "scaleY"]);
const SELECTION = [
  "user-select",
  "-webkit-touch-callout",
  "-webkit-user-select",
  "-khtml-user-select",
  "-moz-user-select",
  "-ms-user-select",
];

const IMPORTANT = /\s*!important\s*$/;
const NUMBER = /^[\d.]+$/;
const SHOW_DELAY = 10;

/** The names of custom properties are case-sensitive. */
function styleName(name: string): string {
  return name.startsWith("--") ? name : dasherize(name);
}

function transformText(transform: Transform): string {
  return Object.entries(transform)
    .map(
      ([name, value]) => `${name}(${value}${typeof value === "string" || UNITLESS_TRANSFORMS.has(name) ? "" : "px"})`,
    )
    .join(" ");
}

function writeStyle(entries: readonly HTMLElement[], name: string, value: StyleValue | Transform): void {
  const property = styleName(name);
  const given = String(isObject(value) ? transformText(value) : value);
  const text = given.replace(IMPORTANT, "");
  const isLength = (typeof value === "number" || NUMBER.test(text)) && !UNITLESS.has(property);
  // Some styles accept a number but no length, for example `order` and `flex-grow`.
  const written = isLength && CSS.supports(property, `${text}px`) ? `${text}px` : text;
  for (const entry of entries) entry.style.setProperty(property, written, text === given ? "" : "important");
}

function readStyle(chain: QChain, name: unknown): string | number | false {
  try {
    const property = styleName(String(typeof name === "function" ? name.call(chain) : name));
    return getComputedStyle(chain[0]!)?.getPropertyValue(property) ?? 0;
  } catch (error) {
    console.error("A style could not be read.", error);
    return false;
  }
}

/** The timer that finishes an entry's `show` or `hide` */
const pending = new WeakMap<HTMLElement, number>();

function after(entry: HTMLElement, milliseconds: number, run: () => void): void {
  clearTimeout(pending.get(entry));
  pending.set(entry, window.setTimeout(run, milliseconds));
}

function setBackground(entry: HTMLElement, address: string): void {
  entry.style.backgroundImage = `url("${address.replace(/["\\\n]/g, (character) => `\\${character.charCodeAt(0).toString(16)} `)}")`;
}

defineMembers(
  {
    css(name?: string | Styles | (() => string), value?: StyleValue | Transform) {
      // Empty chains return themselves, even when a value is read.
      if (!this.length) return this;
      if (name === undefined) return getComputedStyle(this[0]!);
      if (value === undefined && !isObject(name)) return readStyle(this, name);
      const styles = isObject(name) ? name : { [String(name)]: value! };
      for (const [one, written] of Object.entries(styles)) writeStyle(entriesOf(this), one, written);
      return this;
    },
  },
  ([name, value]) => value !== undefined || isObject(name),
);

defineMembers(
  {
    noSelect() {
      for (const entry of entriesOf(this)) {
        for (const name of SELECTION) entry.style.setProperty(name, "none");
      }
      return this;
    },
  },
  alwaysQueued,
);

defineMembers({
  style(text) {
    const element = document.createElement("style");
    element.textContent = text;
    this.append(element);
    return element;
  },
  show(display = "") {
    for (const entry of entriesOf(this)) {
      entry.style.display = display;
      if (!display && getComputedStyle(entry).display === "none") entry.style.display = "block";
      after(entry, SHOW_DELAY, () => entry.classList.add("show"));
    }
    return this;
  },
  hide(milliseconds = 1000, display = "none") {
    for (const entry of entriesOf(this)) {
      entry.classList.remove("show");
      after(entry, milliseconds, () => {
        entry.style.display = display;
      });
    }
    return this;
  },
  src(address) {
    for (const entry of entriesOf(this)) {
      if (entry instanceof HTMLImageElement) entry.src = address;
      else setBackground(entry, address);
    }
    return this;
  },
  background(address) {
    for (const entry of entriesOf(this)) setBackground(entry, address);
    return this;
  },
});

/** Adds a rule at the end of the page's last stylesheet, as a text or as a selector with styles. */
export function addCSS(rule: string, styles?: Readonly<Record<string, StyleValue>>): typeof q {
  const body = styles && Object.entries(styles).map(([name, value]) => `${name}:${value};`);
  const text = body ? `${rule} {${body.join("")}}` : rule;
  let sheet = [...document.styleSheets].at(-1);
  if (!sheet || !acceptsRules(sheet)) {
    const element = document.createElement("style");
    document.head.append(element);
    sheet = element.sheet!;
  }
  sheet.insertRule(text, sheet.cssRules.length);
  return q;
}

/** Stylesheets of other origins can't be changed. */
function acceptsRules(sheet: CSSStyleSheet): boolean {
  try {
    return Boolean(sheet.cssRules);
  } catch {
    return false;
  }
}
