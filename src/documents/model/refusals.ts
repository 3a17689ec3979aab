/** What the server's refusals mean for a document, for the save queue, requests and locks */
import { documentCodes } from "../../../shared/protocol/index.ts";
import { codeOf } from "../../core/errors/index.ts";

const NO_ACCESS: readonly string[] = [documentCodes.access, documentCodes.readOnly];
const OUTDATED: readonly string[] = [
  documentCodes.conflict,
  documentCodes.tooLarge,
  documentCodes.patchRejected,
  documentCodes.lockRequired,
  documentCodes.capacity,
];

/** Whether the user may no longer edit the document, or not even read it */
export function isAccessLost(error: unknown): boolean {
  return NO_ACCESS.includes(codeOf(error));
}

/** Whether the same save would be refused again, so that it has to be rebuilt */
export function isSaveOutdated(error: unknown): boolean {
  return OUTDATED.includes(codeOf(error));
}
