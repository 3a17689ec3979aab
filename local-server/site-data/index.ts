/** What others may use of `local-server/site-data/`. */
export type { AddressCheck } from "./public-web.ts";
export { siteDataProcedures, siteDataProgress } from "./site-data.ts";
export { SiteReader } from "./site-reader.ts";
