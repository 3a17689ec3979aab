/** Who is asking, and what they may do: accounts, sessions, passwords and collections */
export {
  type Account,
  type Asking,
  accountByEmail,
  accountById,
  accountHashOf,
  accountToOpen,
  createAccount,
  signedInAccounts,
  waitingAccounts,
} from "./accounts.ts";
export { rememberClient, usedClients } from "./clients.ts";
export {
  allowsAccessRequests,
  type Collection,
  collectionNameOf,
  findCollection,
  hasAddress,
  loadRefusalFor,
  mayWrite,
  membersOf,
  NO_ADDRESS,
  type Visitor,
  visitorOf,
} from "./collections.ts";
export { checkAccountPassword, checkGuess, refusalWithoutPassword } from "./guesses.ts";
export { networkOf } from "./networks.ts";
export { Passwords, TEST_PASSWORD_COST } from "./passwords.ts";
export { digestOf, matchesDigest } from "./secrets.ts";
export {
  awaitCode,
  ensureDevice,
  forgetOldDevices,
  isEndedElsewhere,
  isRemembered,
  knownDevice,
  openSession,
  revokePendingSignIns,
  revokeSignIns,
  type Session,
  signIn,
  signOut,
  TOKEN_LIFE,
} from "./sessions.ts";
export {
  closeCollection,
  deleteCollectionTexts,
  deleteOrphanedCollections,
  forgetVisitors,
  readShares,
  sharesEvent,
} from "./shares.ts";
