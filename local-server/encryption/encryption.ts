/** The procedures that turn an account's end-to-end encryption on, off or over to another key. */
import { type Handlers, Refusal } from "../call/index.ts";

function notYet(): never {
  throw new Refusal({ error: "This server can't encrypt accounts yet.", code: "not_available" });
}

export const encryptionProcedures = {
  endToEndPassword: notYet,
  endToEndSwitch: notYet,
  endToEndConversion: notYet,
  endToEndConvertChunk: notYet,
  endToEndConvertDone: notYet,
  encryptCopiedItems: notYet,
  save_icon: notYet,
} satisfies Partial<Handlers>;
