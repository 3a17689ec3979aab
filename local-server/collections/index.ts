/** What others may use of `local-server/collections/`. */
export { readCollectionSettings } from "./collection-settings.ts";
export { collectionProcedures } from "./collections.ts";
