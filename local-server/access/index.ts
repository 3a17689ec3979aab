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
export { noteClient, usedClients } from "./clients.ts";
export {
  type Collection,
  collectionNameOf,
  findCollection,
  hasAddress,
  mayWrite,
  membersOf,
  NO_ADDRESS,
  obstacleFor,
  takesRequests,
  type Visitor,
  visitorOf,
} from "./collections.ts";
export { checkAccountPassword, checkGuess, type Guess, refusalWithoutPassword } from "./guesses.ts";
export { networkOf } from "./networks.ts";
export { Passwords, TEST_PASSWORD_COST } from "./passwords.ts";
export { digestOf, hasDigest } from "./secrets.ts";
export {
  awaitCode,
  endOpenWaysIn,
  ensureDevice,
  forgetOldDevices,
  isEndedElsewhere,
  isRemembered,
  knownDevice,
  openSession,
  revokeSignIns,
  type Session,
  signIn,
  signOut,
  TOKEN_LIFE,
} from "./sessions.ts";
export {
  closeCollection,
  dropLostCollections,
  forgetCollectionWords,
  forgetVisitors,
  readShares,
  sharesEvent,
} from "./shares.ts";
