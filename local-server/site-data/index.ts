/** Reading the titles, icons and words of web pages */
export type { AddressCheck } from "./public-web.ts";
export { siteDataProcedures, siteDataProgress } from "./site-data.ts";
export { SiteReader } from "./site-reader.ts";
