/**
 * Everything about a link, beside its list. `form/`: the bookmark form, for stored links and new ones; `panels/`: what slides open below
 * its rows; `view/`: the details of a stored link, which others fill as `DetailsPart`s; `notices/`: what comes into them by itself.
 * The first three have their own doors.
 */
export { prepareDetails, startDetails } from "./feature.ts";
