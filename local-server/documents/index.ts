/** Text documents */
export { changedDocuments } from "./changed-documents.ts";
export { documentTexts } from "./document-texts.ts";
export { documentProcedures } from "./documents.ts";
export { SectionLocks } from "./section-locks.ts";
export { exchangeLocks } from "./sharing.ts";
export { copyDocument } from "./stored-document.ts";
