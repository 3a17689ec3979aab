/** The notice that something was done with a bookmark, and the way to where it lies now. */
import type { StackRecord } from "../../../shared/bookmarks/index.ts";

export declare function showActionNotice(record: StackRecord, text?: string): void;
