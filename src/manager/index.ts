/** The manager page: its visits, its features, and loading accounts */
export { keyboardNavigation } from "./bootstrap.ts";
export { features } from "./features.ts";
export { managerHooks } from "./manager-hooks.ts";
export { startFeatures } from "./run-features.ts";
export { openSettingsPanel } from "./settings-panel.ts";
export { beginVisit } from "./visit.ts";
