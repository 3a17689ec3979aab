/** Types of the elements that a selector finds or that markup creates, derived from the tag names */

type Elements = HTMLElementTagNameMap & Omit<SVGElementTagNameMap, keyof HTMLElementTagNameMap>;
type OfTag<Tag extends string> = Lowercase<Tag> extends keyof Elements ? Elements[Lowercase<Tag>] : HTMLElement;

type Before<Text extends string, Mark extends string> = Text extends `${infer Head}${Mark}${string}` ? Head : Text;
type Trim<Text extends string> = Text extends ` ${infer Rest}`
  ? Trim<Rest>
  : Text extends `${infer Rest} `
    ? Trim<Rest>
    : Text;

/** Removes attribute selectors, which can contain anything and don't change the type. */
type WithoutBrackets<Selector extends string> = Selector extends `${infer Head}[${string}]${infer Rest}`
  ? WithoutBrackets<`${Head}.${Rest}`>
  : Selector extends `${infer Head}(${string})${infer Rest}`
    ? WithoutBrackets<`${Head}.${Rest}`>
    : Selector;
type LastStep<Selector extends string> = Selector extends `${string}${" " | ">" | "+" | "~"}${infer Rest}`
  ? LastStep<Rest>
  : Selector;
type OfSelector<Selector extends string> = Selector extends `${infer One},${infer Others}`
  ? OfSelector<One> | OfSelector<Others>
  : OfTag<Before<Before<Before<LastStep<Trim<Selector>>, ".">, "#">, ":">>;

/** The elements that a selector finds: `HTMLInputElement` for "form input.name". */
export type Selected<Selector extends string> = string extends Selector
  ? HTMLElement
  : OfSelector<WithoutBrackets<Selector>>;

type TagIn<Markup extends string> = Before<Before<Before<Markup, " ">, ">">, "/">;

/** The type of the elements that markup creates or a selector finds. Several root elements have the general type. */
export type CreatedElement<Text extends string> = Text extends `<${infer Rest}`
  ? Rest extends `${string}<${string}`
    ? Rest extends `${string}</${TagIn<Rest>}>`
      ? OfTag<TagIn<Rest>>
      : HTMLElement
    : OfTag<TagIn<Rest>>
  : Selected<Text>;
