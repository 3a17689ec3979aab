/** Everything about a link, beside its list. `form/`, `panels/` and `view/` have their own doors. */
export { startDetails } from "./feature.ts";
