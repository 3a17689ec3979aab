/**
 * Copied e-mail addresses may contain invisible characters. The server would refuse them without an apparent reason.
 */

/** Removes invisible characters from all e-mail fields as soon as they are entered. */
export function installEmailFields(): void {
  document.addEventListener(
    "input",
    ({ target }) => {
      if (!(target instanceof HTMLInputElement) || target.type !== "email") return;
      const seen = target.value.replace(/\p{Cf}/gu, "").trim();
      if (seen !== target.value) target.value = seen;
    },
    true,
  );
}
