/**
 * The details of a link, shown beside its list. The first three folders have their own `index.ts`.
 *
 * - `form/`: the bookmark form, for stored links and new ones
 * - `panels/`: panels that slide open below its rows
 * - `view/`: the details of a stored link, to which others add `DetailsPart`s
 * - `notices/`: parts that appear by themselves
 */
export { prepareDetails, startDetails } from "./feature.ts";
