/** What others may use of the engine. The page loads it when somebody first asks where a bookmark belongs. */
export { recommendFolderNavigatorWithTools } from "./recommendations.ts";
