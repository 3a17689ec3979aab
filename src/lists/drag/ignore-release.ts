/**
 * Ignores the click of the current press, for example after a drag, because it may reach a row under the pointer. Call
 * this while the button is down or when it is released.
 */
export function ignoreRelease(): void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  const ignore = (event: MouseEvent) => {
    // Clicks by keyboard still count.
    if (!event.detail) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    ended.abort();
  };
  window.addEventListener("click", ignore, options);
  window.addEventListener("mouseup", () => setTimeout(() => ended.abort()), options);
  window.addEventListener("pointerdown", () => ended.abort(), options);
}
