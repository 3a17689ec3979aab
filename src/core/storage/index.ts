/** Storage on this device */
export { localStorageArea, sessionStorageArea, syncStorageArea } from "./storage-areas.ts";
