/** Reloads the page. A separate module, so that tests can replace it. */
export function reloadPage(): void {
  location.reload();
}
