/** How large pictures may be, in bytes. */

/** A file that people pick. */
export const MAX_IMAGE_PICK_BYTES = 5 * 1024 * 1024;
/** What an icon or an account's picture is made from. */
export const MAX_IMAGE_SOURCE_BYTES = 5 * 1024 * 1024;
/** An icon as it is stored. */
export const MAX_ICON_BYTES = 1.25 * 1024 * 1024;
