/**
 * The brightness and blur that people give to the page's picture and to the lists. Each selector has its functions in the
 * order in which they were first set; its elements carry them as their inline filter.
 */

const rules = new Map<string, Map<string, string>>();

/** Sets a function, such as "blur" to "4px", for all elements that match the selector now. */
export function setFilterRule(selector: string, name: string, value: string): void {
  const functions = rules.get(selector) ?? new Map<string, string>();
  rules.set(selector, functions.set(name, value));
  write(selector);
}

export function clearFilterRules(selector: string, name: string): void {
  if (rules.get(selector)?.delete(name)) write(selector);
}

/** Gives elements that have come since what the others have. */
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
