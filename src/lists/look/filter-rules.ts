/**
 * Brightness and blur for the background picture and the lists. Each selector has a list of CSS filter functions, in
 * the order in which they were first set, and its elements get them as an inline style.
 */

const rules = new Map<string, Map<string, string>>();

/** Sets a filter function, for example "blur" to "4px", for all elements that currently match the selector. */
export function setFilterRule(selector: string, name: string, value: string): void {
  const functions = rules.get(selector) ?? new Map<string, string>();
  rules.set(selector, functions.set(name, value));
  write(selector);
}

export function clearFilterRules(selector: string, name: string): void {
  if (rules.get(selector)?.delete(name)) write(selector);
}

/** Applies the filters to elements that were added since. */
export function refreshFilterRules(): void {
  for (const selector of rules.keys()) write(selector);
}

export function releaseFilterRules(): void {
  for (const functions of rules.values()) functions.clear();
  refreshFilterRules();
  rules.clear();
}

function write(selector: string): void {
  const filter = [...(rules.get(selector) ?? [])].map(([name, value]) => `${name}(${value})`).join(" ");
  for (const element of document.querySelectorAll<HTMLElement>(selector)) element.style.filter = filter;
}
