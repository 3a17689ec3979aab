/** The texts of the accounts page about an approval, for each kind of program that requests it */
import type { ApprovalKind } from "../../../../shared/protocol/index.ts";
import type { LoginOrigin } from "../entrance/read-entrance.ts";

/**
 * One complete set of texts. `ApprovalChoice` shows the first ones around the accounts and the
 * others in the outcome, so a set can't leave a field out.
 */
export interface ApprovalTexts {
  eyebrow: string;
  /** Asks the user to be careful before approving. */
  prompt: string;
  /** Beside the checkbox that is required for approving */
  confirmation: string;
  /** Above the accounts */
  action: string;
  /**
   * Title of the outcome both when the server refuses and when the request itself fails.
   */
  refusal: string;
  /** How to try again */
  retry: string;
  /**
   * Title of the outcome after the approval.
   */
  success: string;
  /** What to do after the approval */
  next: string;
}

/**
 * The base for the kind "extension". An origin replaces some of these texts, and whatever it
 * leaves out is shown as written here.
 */
const BROWSER_LOGIN: ApprovalTexts = {
  eyebrow: "[[Browser login =sif8tx]]",
  prompt:
    "[[Approve this only if you just started logging in to the Dovenix browser extension. Never approve a request that appeared unexpectedly. =au9i58]]",
  confirmation: "[[I started this login in the browser extension and this request is expected. =mk6gnr]]",
  action: "[[Choose the account to log in with. =kw5e30]]",
  refusal: "[[Browser login was not approved =4uzw1e]]",
  retry: "[[Start the login again where you began it. =dyc8uk]]",
  success: "[[Login approved =v4omdl]]",
  next: "[[You can close this tab and open the Dovenix extension. =d6a171]]",
};

/**
 * Shared by the origins below, whose logins don't start in the browser extension as the base text
 * says.
 */
const EXPECTED_LOGIN = "[[I started this login from Dovenix and this request is expected. =d6a17b]]";

/**
 * The `Record` type requires an entry for every kind except "extension", so a kind added to
 * `ApprovalKind` doesn't compile until it has texts here. These sets are used whole, without
 * regard to the origin.
 */
const TEXTS: Record<Exclude<ApprovalKind, "extension">, ApprovalTexts> = {
  cli: {
    eyebrow: "[[Command line =nc1opp]]",
    prompt:
      "[[Approve this only if you just started logging in on the command line. Never approve a request that appeared unexpectedly. =sbe6li]]",
    confirmation: "[[I started this login on the command line and this request is expected. =eu5zbp]]",
    action: "[[Choose the account to authorize for CLI bookmark access. =mem0by]]",
    refusal: "[[CLI login was not approved =1c8iu0]]",
    retry: "[[Start the login on the command line again. =n0xah5]]",
    success: "[[Command line connected =r0l6k9]]",
    next: "[[You can close this tab and return to the command line. =g11y91]]",
  },
  raycast: {
    eyebrow: "[[Raycast =b4v9fy]]",
    prompt:
      "[[Approve this only if you just connected Raycast with Dovenix. Never approve a request that appeared unexpectedly. =x55rhd]]",
    confirmation: "[[I started this Raycast connection from Dovenix and this request is expected. =rct003]]",
    action: "[[Choose the account whose bookmarks Raycast may use. =h4xmfd]]",
    refusal: "[[Raycast was not connected =d9ympn]]",
    retry: "[[Start Dovenix connection from Raycast again. =rct008]]",
    success: "[[Raycast connected =wzv3cx]]",
    next: "[[You can close this tab and return to Raycast. =qeks8e]]",
  },
  mcp: {
    eyebrow: "[[AI application =a446s0]]",
    prompt:
      "[[Approve this only if you just connected an AI application with Dovenix. It will be able to use your bookmarks. =mn3fu7]]",
    confirmation: "[[I started this connection and this request is expected. =zu727x]]",
    action: "[[Choose the account whose bookmarks the AI application may use. =frlzq2]]",
    refusal: "[[The AI application was not connected =u1iwod]]",
    retry: "[[Start the connection in your AI application again. =p45esw]]",
    success: "[[AI application connected =or7o6r]]",
    next: "[[You can close this tab and return to your AI application or terminal. =mcp008]]",
  },
};

/**
 * Only the differences from the base. For example, "desktop" has no `success`, so its title
 * remains "Login approved", while "browser" replaces it with "Sign-in approved". The empty origin
 * is excluded because it uses the base unchanged.
 */
const ORIGINS: Record<Exclude<LoginOrigin, "">, Partial<ApprovalTexts>> = {
  desktop: {
    prompt:
      "[[Approve this only if you just started browser login from the Dovenix desktop app. Never approve a request that appeared unexpectedly. =dsk001]]",
    confirmation: EXPECTED_LOGIN,
    next: "[[Go back to the Dovenix desktop app: your account opens automatically. =orlgv4]]",
  },
  browser: {
    prompt:
      "[[Approve this only if you just copied this address in another browser to log in there. Never approve a request that somebody sent you. =pj0iw1]]",
    confirmation: EXPECTED_LOGIN,
    success: "[[Sign-in approved =wba006]]",
    next: "[[Go back to the other browser: your account opens automatically. =i061d8]]",
  },
  mobile: {
    prompt:
      "[[Approve this only if you just started logging in to the Dovenix app on your phone. Never approve a request that appeared unexpectedly. =c82alw]]",
    confirmation: EXPECTED_LOGIN,
    next: "[[You can go back to the Dovenix app now. =har3mg]]",
  },
};

/**
 * Gives the texts for an approval. The origin matters only for "extension": with "cli" and
 * "desktop" the result is the command line set. That set is the shared object itself, not a copy,
 * so callers must not change it.
 */
export function approvalTexts(kind: ApprovalKind, origin: LoginOrigin): ApprovalTexts {
  if (kind !== "extension") return TEXTS[kind];
  // The later spread wins, so the texts of the origin replace those of the base. With an empty
  // origin the expression in brackets is an empty string, and spreading that adds no fields.
  return { ...BROWSER_LOGIN, ...(origin && ORIGINS[origin]) };
}
