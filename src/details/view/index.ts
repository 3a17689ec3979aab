/** The details of a link: the bookmark form on a stored link, with everything that comes into it by itself. */
export {
  type DetailsPart,
  type DetailsView,
  detailsParts,
  type LinkDetailsOptions,
  type OpenDetailsOptions,
} from "./types.ts";
