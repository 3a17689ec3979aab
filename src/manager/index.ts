/** The manager page: its visits, its features, and loading accounts */
export { features } from "./features.ts";
export { startFeatures } from "./run-features.ts";
export { beginVisit } from "./visit.ts";
