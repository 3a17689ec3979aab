/** The rules for an account's own data, for registering and for later changes */

/** The messages below contain these numbers. */
const NAME_LENGTH = 100;
/** The maximum length of an address that mail servers accept */
const EMAIL_LENGTH = 254;
const PASSWORD_LENGTH = { least: 8, strong: 12, most: 1000 };

/**
 * Whether a text has the format of an e-mail address. Invisible characters are refused, because they could make it look
 * like another one.
 */
export function isEmailAddress(text: string): boolean {
  return /^[^\s@\p{Cc}\p{Cf}]+@[^\s@\p{Cc}\p{Cf}]+$/u.test(text) && text.length <= EMAIL_LENGTH;
}

/** The error in a name; undefined if it is valid */
export function nameError(name: string): string | undefined {
  if (!name) return "[[Enter your name. =unm4x1]]";
  return name.length > NAME_LENGTH ? "[[Enter a name of at most 100 characters. =unl8k5]]" : undefined;
}

export function emailError(email: string): string | undefined {
  return isEmailAddress(email) ? undefined : "[[Enter a valid e-mail address. =uem2v7]]";
}

/** The message that another account has the address */
export function emailTakenMessage(): string {
  return "[[There is already an account with this e-mail address. =uex5t8]]";
}

/** `isStrong`: the account only accepts long passwords. */
export function passwordError(pass: string, isStrong = false): string | undefined {
  if (pass.length > PASSWORD_LENGTH.most) return "[[Choose a password of at most 1000 characters. =upm9d2]]";
  if (isStrong && pass.length < PASSWORD_LENGTH.strong) {
    return "[[Choose a password of at least 12 characters. =upl12s]]";
  }
  return pass.length < PASSWORD_LENGTH.least ? "[[Choose a password of at least 8 characters. =upl6s3]]" : undefined;
}
