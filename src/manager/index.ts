/** The manager page around its lists: its visits, its start and the loading of accounts. */
export { bootstrapManagerPage, keyboardNavigation } from "./bootstrap.ts";
export { installListController } from "./list-controller.ts";
export { neighbours } from "./neighbours.ts";
export { openSettingsPanel } from "./settings-panel.ts";
export { beginVisit } from "./visit.ts";
