/**
 * Creates an error report for an encrypted value that the server has refused because of its size, although the page had
 * accepted it.
 */
import { EDITABLE_FIELDS } from "../../../shared/protocol/index.ts";
import type { ClientErrorReport } from "../../core/error-reports/index.ts";

const KIND = "encrypted_capacity_invariant";

const FIELDS: ReadonlySet<unknown> = new Set([...EDITABLE_FIELDS, "body"]);
const SCOPES: ReadonlySet<unknown> = new Set(["field", "chunk", "document", "item"]);
const PROCEDURES: ReadonlySet<string> = new Set([
  ...["new", "new_with_folder", "new_from_extension", "modify", "endToEndConvertChunk", "reminder_set"],
  ...["encryptCopiedItems", "text_create", "text_save"],
]);

interface CapacityFailure {
  code: typeof KIND;
  success: false | "false";
  capacity: { field: string; scope: string; actual_bytes: number; limit_bytes: number };
}

function isCapacityFailure(answer: unknown): answer is CapacityFailure {
  const { capacity, code, success } = (answer ?? {}) as Partial<CapacityFailure>;
  if (code !== KIND || (success !== false && success !== "false") || !capacity) return false;
  const { actual_bytes: actual, field, limit_bytes: limit, scope } = capacity;
  const areNumbers = Number.isSafeInteger(actual) && Number.isSafeInteger(limit);
  return FIELDS.has(field) && SCOPES.has(scope) && areNumbers && limit >= 1 && actual > limit;
}

/** The report about a refused save, or null for any other answer. It contains only sizes and names of fields. */
export function describeCapacityFailure(answer: unknown, procedure: string): ClientErrorReport | null {
  if (!isCapacityFailure(answer)) return null;
  const { actual_bytes: actual, field, limit_bytes: limit, scope } = answer.capacity;
  const name = PROCEDURES.has(procedure) ? procedure : "another procedure";
  const sizes = `received_bytes: ${actual}; limit_bytes: ${limit}; excess_bytes: ${actual - limit}`;
  return {
    kind: KIND,
    source: "/src/modules/encryptedCapacityReport",
    message: `A sealed value was refused. procedure: ${name}; scope: ${scope}; field: ${field}; ${sizes}.`,
    stack: "",
  };
}
