/** The announcement for screen readers when something was moved in a row */
import { fill } from "../../core/ui/index.ts";

/** Fills a template with {name}, {position} and {count}; "" if there is nothing to announce. */
export function formatPositionAnnouncement(name: string, index: number, count: number, template: string): string {
  if (!name.trim() || !Number.isInteger(index) || !Number.isInteger(count) || count < 1) return "";
  return fill(template, { name: name.trim(), position: index + 1, count });
}
