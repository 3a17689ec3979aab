/**
 * Keeps texts of users, servers and web pages out of everything that parses markup. The types of those members accept
 * only our own texts: literals, and `Markup`, which `markup` creates. The type checker refuses all other strings, and
 * its message says what to use instead. There is no cost at runtime.
 */

declare const isOurs: unique symbol;

/** A text that we have written ourselves, and that can therefore be parsed as markup */
export type Markup = string & { readonly [isOurs]: true };

/** Whether a string type includes unknown texts: it is `string`, or has placeholders, as in `row-${id}`. */
type IsOpen<Text extends string> = Record<never, never> extends Record<Text, true> ? true : false;

/** Unchecked values such as parsed answers have the type `any`, which is assignable to every type but `never`. */
type Checked<Given, Result> = 0 extends 1 & Given ? never : Result;

/** The type of a value after its markers have been translated: our own text stays ours, other types stay the same. */
export type Translated<Given> = 0 extends 1 & Given
  ? Given
  : Given extends string
    ? Given extends Markup
      ? Markup
      : IsOpen<Given> extends true
        ? string
        : Markup
    : Given;

/**
 * The type itself for our own texts and for values that aren't texts. For all other texts, a type that says what to do.
 */
export type TrustedText<Given> = Checked<
  Given,
  Given extends Markup
    ? Given
    : Given extends string
      ? IsOpen<Given> extends true
        ? "Only our own texts may be read as markup. Others: plainText(), attr(), new Text(). Ours in parts: markup`…`."
        : Given
      : Given
>;

/** The same for texts that may be selectors. These may have placeholders if they can't start like markup. */
export type TrustedQuery<Given> = Checked<
  Given,
  Given extends `${infer First}${string}`
    ? string extends First
      ? TrustedText<Given>
      : First extends "<" | " " | "\n" | "\t"
        ? TrustedText<Given>
        : Given
    : Given extends string
      ? Given extends Markup | ""
        ? Given
        : "This may be read as markup. For a selector: q().find(…)."
      : Given
>;

/** Combines our own parts into markup: markup`<td colspan="${count}">${icon}</td>`. Arrays are joined. */
export function markup(
  texts: TemplateStringsArray,
  ...parts: readonly (number | Markup | readonly Markup[])[]
): Markup {
  return trustedMarkup(
    String.raw({ raw: texts }, ...parts.map((part) => (typeof part === "object" ? part.join("") : part))),
  );
}

/** Marks a text as our own if the type checker can't see that, such as an imported page or a translation. */
export function trustedMarkup(text: string): Markup {
  return text as Markup;
}
