/** What people hear when something has moved in a row. */
import { fill } from "../../core/ui/index.ts";

/** Says where something stands, by a template with {name}, {position} and {count}; "" when there is nothing to say. */
export function formatPositionAnnouncement(name: string, index: number, count: number, template: string): string {
  if (!name.trim() || !Number.isInteger(index) || !Number.isInteger(count) || count < 1) return "";
  return fill(template, { name: name.trim(), position: index + 1, count });
}
