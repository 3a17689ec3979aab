/** Copied e-mail addresses may hold signs that nobody sees, and would be refused without anybody seeing why. */

/** Drops such signs from the page's fields for addresses as soon as they are there. */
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
