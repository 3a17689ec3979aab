/** `serialize`, which turns a form or a record into a query string */
import { defineMembers } from "./plugin.ts";

declare module "./index.ts" {
  interface QChain<Entry> {
    /**
     * The fields of a form, or the properties of a record, as "name=value&…". Names of properties are only encoded with
     * `encodeKeys`.
     */
    serialize(equals?: string, separator?: string, encodeKeys?: boolean): string;
  }
}

type Pair = [name: string, value: string];

const WITH_VALUE = new Set(["text", "button", "hidden", "email", "password"]);
const WITH_CHECK = new Set(["checkbox", "radio"]);

function pairsOf(control: Element): Pair[] {
  if (control instanceof HTMLInputElement) {
    const counts = WITH_VALUE.has(control.type) || (WITH_CHECK.has(control.type) && control.checked);
    return counts ? [[control.name, control.value]] : [];
  }
  if (control instanceof HTMLTextAreaElement) return [[control.name, control.value]];
  if (!(control instanceof HTMLSelectElement)) return [];
  if (!control.multiple) return [[control.name, control.value]];
  return [...control.selectedOptions].reverse().map((option): Pair => [control.name, option.value]);
}

defineMembers({
  serialize(equals = "=", separator = "&", encodeKeys = false) {
    const subject: unknown = this[0];
    const encode = encodeKeys ? encodeURIComponent : String;
    const pairs =
      subject instanceof HTMLFormElement
        ? [...subject.elements]
            .flatMap(pairsOf)
            .filter(([name]) => name)
            .map(([name, value]) => [name, encodeURIComponent(value)])
        : Object.entries(subject ?? {}).map(([key, value]) => [encode(key), encode(value)]);
    return pairs.map((pair) => pair.join(equals)).join(separator);
  },
});
