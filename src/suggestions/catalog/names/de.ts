/** The German names of suggested folders */
import { joinedTables, type NameTable } from "./name-table.ts";

export { default as templates } from "./de/templates.json";
export const categories = joinedTables(
  import.meta.glob<NameTable>(["./de/*.json", "!./de/templates.json"], { eager: true, import: "default" }),
);
