/**
 * Pictures: shrinking them before an upload, and showing the picture of an account. Code that lets the user choose one
 * wraps its preparation in `withErrorMessage`, which reports failures.
 */
export { loadAvatarPreview, resolveAvatarUrl } from "./avatar-preview.ts";
export { cssUrl } from "./css-url.ts";
export { createImageUploadPreparer, PICTURE_TYPES, prepareBackgroundImage, withErrorMessage } from "./image-upload.ts";
export { MAX_ICON_BYTES, MAX_IMAGE_SOURCE_BYTES } from "./limits.ts";
export { optimizeImage } from "./optimize-image.ts";
export { optimizeUploadIcon, optimizeUploadIconBlob } from "./upload-icon.ts";
