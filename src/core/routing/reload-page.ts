/** Loads the page anew, in a module of its own because no test survives a real one. */
export function reloadPage(): void {
  location.reload();
}
