/**
 * Sharing folders, and visiting folders that others share
 *
 * - `publish/`: the box for publishing a folder, and ways to pass its address on
 * - `visitors/`: public collections and kiosks from the visitor's point of view
 * - `settings-pages/`: the settings of a public collection, on its own page
 * - `background/`: the background picture
 *
 * The files beside these folders handle requests for access.
 */
export * from "./public-access-request.ts";
