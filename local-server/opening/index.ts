/** Loading an account or a collection */
export { openingProcedures } from "./load.ts";
