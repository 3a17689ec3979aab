/** The e-mail address typed on a sign-in page, which the next one fills in */
let typed = "";

export function handOnEmail(email: string): void {
  typed = email;
}

/** Returns the address once, so that nobody finds it there after a later logout. */
export function takeEmail(): string {
  const email = typed;
  typed = "";
  return email;
}
