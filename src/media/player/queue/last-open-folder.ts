/** The folder that people look at while they use the player. */

/** The id of the last folder among the open panels of a strip; null when none shows one. */
export function lastOpenFolderId(strip: Element | null | undefined): string | null {
  const folders = strip?.querySelectorAll(":scope > .menuList:not(.bookmark)") ?? [];
  return [...folders].at(-1)?.getAttribute("parent_id") ?? null;
}
