/** The Spanish names of suggested folders */
import { joinedTables, type NameTable } from "./name-table.ts";

export { default as templates } from "./es/templates.json";
export const categories = joinedTables(
  import.meta.glob<NameTable>(["./es/*.json", "!./es/templates.json"], { eager: true, import: "default" }),
);
