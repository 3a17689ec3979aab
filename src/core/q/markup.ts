/**
 * What keeps texts of users, servers and pages out of everything that reads markup: the types of those members let only
 * our own texts through. A literal is ours, and so is a `Markup`, which `markup` puts together; any other string is
 * refused by the type-checker, with the way that is open to it. Nothing of this costs time in the page.
 */

declare const isOurs: unique symbol;

/** A text that we have written ourselves, so that it may be read as markup. */
export type Markup = string & { readonly [isOurs]: true };

/** Whether a string type holds more than known texts: it is `string`, or has placeholders like `row-${id}`. */
type IsOpen<Text extends string> = Record<never, never> extends Record<Text, true> ? true : false;

/** What nobody has checked, like a parsed answer, passes for every type but `never`. */
type Checked<Given, Result> = 0 extends 1 & Given ? never : Result;

/** What becomes of a value in which only markers are translated: a text of ours stays ours, any other value what it is. */
export type Translated<Given> = 0 extends 1 & Given
  ? Given
  : Given extends string
    ? Given extends Markup
      ? Markup
      : IsOpen<Given> extends true
        ? string
        : Markup
    : Given;

/** The type itself for a text of ours and for what is no text; any other text becomes a type that says what to do. */
export type OwnText<Given> = Checked<
  Given,
  Given extends Markup
    ? Given
    : Given extends string
      ? IsOpen<Given> extends true
        ? "Only our own texts may be read as markup. Others: plainText(), attr(), new Text(). Ours in parts: markup`…`."
        : Given
      : Given
>;

/** The same where a text may be a selector: that may have placeholders when it can't begin like markup. */
export type OwnQuery<Given> = Checked<
  Given,
  Given extends `${infer First}${string}`
    ? string extends First
      ? OwnText<Given>
      : First extends "<" | " " | "\n" | "\t"
        ? OwnText<Given>
        : Given
    : Given extends string
      ? Given extends Markup | ""
        ? Given
        : "This may be read as markup. For a selector: q().find(…)."
      : Given
>;

/** Puts markup together from our own parts: markup`<td colspan="${count}">${icon}</td>`. Lists are joined. */
export function markup(
  texts: TemplateStringsArray,
  ...parts: readonly (number | Markup | readonly Markup[])[]
): Markup {
  return ownMarkup(
    String.raw({ raw: texts }, ...parts.map((part) => (typeof part === "object" ? part.join("") : part))),
  );
}

/** Vouches for a text of ours in which the type-checker can't see that: an imported page file, a translation. */
export function ownMarkup(text: string): Markup {
  return text as Markup;
}
