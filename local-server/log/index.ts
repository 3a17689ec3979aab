/** The logs of changes, which keep all windows up to date */
export { eventIdsIn, Inside, logForCollections } from "./collection-log.ts";
export { dropOldEvents, type Log, lastSeq, logEvent } from "./event-log.ts";
export { eventsAfter, isEditedAfter } from "./events-after.ts";
