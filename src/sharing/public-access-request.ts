/**
 * A visitor's request for access to a public collection. It is stored on this device while the visitor signs in: the
 * collection's page stores it, and the accounts page sends it for the selected account.
 */
import type { AccessRequestAnswer } from "../../shared/protocol/index.ts";
import { canceledRequestError } from "../core/errors/index.ts";
import { syncStorageArea } from "../core/storage/index.ts";
import { createReadGuard, request } from "../server/requests/index.ts";

const KEY = "dovenix_public_access_request";
const LIFE = 1_800_000;

export interface PublicAccessRequestState {
  /** The collection's address on the server */
  apiUrl: string;
  /** Path, query and fragment of the collection's page */
  returnUrl: string;
  role: "read" | "write";
  /** In milliseconds */
  created: number;
}

function isValid(value: unknown): value is PublicAccessRequestState {
  const { apiUrl, created, returnUrl, role } = (value ?? {}) as Record<string, unknown>;
  const hasTexts = [apiUrl, returnUrl].every((text) => typeof text === "string" && text !== "");
  return hasTexts && (role === "read" || role === "write") && Number(created) > Date.now() - LIFE;
}

/** Stores a request for half an hour, replacing an earlier one. */
export async function savePublicAccessRequest(
  wanted: Omit<PublicAccessRequestState, "created">,
): Promise<PublicAccessRequestState> {
  const { apiUrl, returnUrl, role } = wanted;
  const state = { apiUrl, returnUrl, role, created: Date.now() };
  await syncStorageArea.set(KEY, JSON.stringify(state));
  return state;
}

/** The request stored on this device, or null */
export async function loadPublicAccessRequest(): Promise<PublicAccessRequestState | null> {
  const text = await syncStorageArea.get(KEY);
  if (text === null) return null;
  let state: unknown;
  try {
    state = JSON.parse(text);
  } catch {
    console.warn("Could not parse public access request state.");
  }
  if (isValid(state)) return state;
  await clearPublicAccessRequest();
  return null;
}

export function clearPublicAccessRequest(): Promise<void> {
  return syncStorageArea.remove(KEY);
}

/** Sends a request, by default for the current account. Rejects if there is no valid answer. */
export function sendPublicAccessRequest({
  apiUrl,
  email = "",
  role,
}: Pick<PublicAccessRequestState, "apiUrl" | "role"> & { email?: string }): Promise<AccessRequestAnswer> {
  return new Promise((resolve, reject) => {
    request<string>({
      url: apiUrl,
      post: { proc: "web_feed_request_access", role, email },
      cross: true,
      settleOnMaintenance: true,
      // The request belongs to that account, so leaving the collection mustn't cancel it.
      ...(email && { accountSave: createReadGuard(), bookmarkCallbacksGuarded: true }),
      success(rawResponse) {
        try {
          resolve(JSON.parse(rawResponse) as AccessRequestAnswer);
        } catch (error) {
          reject(Object.assign(error as SyntaxError, { rawResponse }));
        }
      },
      failure: (rawResponse, status) => reject({ rawResponse, status }),
      onDiscard: () => reject(canceledRequestError()),
    }).catch(reject);
  });
}
