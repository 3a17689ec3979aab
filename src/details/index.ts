/** Everything about a link, beside its list. `form/`, `panels/` and `view/` have their own doors. */
export { prepareDetails, startDetails } from "./feature.ts";
