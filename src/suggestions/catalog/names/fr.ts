/** The French names of suggested folders */
import { joinedTables, type NameTable } from "./name-table.ts";

export { default as templates } from "./fr/templates.json";
export const categories = joinedTables(
  import.meta.glob<NameTable>(["./fr/*.json", "!./fr/templates.json"], { eager: true, import: "default" }),
);
