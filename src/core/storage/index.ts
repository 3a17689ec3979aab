/** What others may use of `src/core/storage/`. */
export { localStorageArea, sessionStorageArea, syncStorageArea } from "./storage-areas.ts";
