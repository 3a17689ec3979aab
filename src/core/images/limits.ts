/** Size limits of pictures, in bytes */

/** A file that the user selects */
export const MAX_IMAGE_PICK_BYTES = 5 * 1024 * 1024;
/** The source of an icon or an account's picture */
export const MAX_IMAGE_SOURCE_BYTES = 5 * 1024 * 1024;
/** A stored icon */
export const MAX_ICON_BYTES = 1.25 * 1024 * 1024;
