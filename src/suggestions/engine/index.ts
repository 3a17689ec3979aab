/** The engine that finds folders for a bookmark. The page loads it when suggestions are first needed. */
export { recommendFolderNavigatorWithTools } from "./recommendations.ts";
