/** The procedures of text documents. */
import { type Handlers, Refusal } from "../call/index.ts";

function notYet(): never {
  throw new Refusal({ error: "Text documents aren't served yet.", code: "unavailable" });
}

export const documentProcedures = {
  text_load: notYet,
  text_create: notYet,
  text_save: notYet,
  stack_icon_remove: notYet,
} satisfies Partial<Handlers>;
