/**
 * Pictures on their way to the server and to the screen: made small enough before they are sent, and shown as somebody's face.
 * Whoever lets people pick one wraps what prepares it in `orTell`.
 */
export { createAvatarPreviewSetter, loadAvatarPreview, resolveAvatarUrl } from "./avatar-preview.ts";
export { cssUrl } from "./css-url.ts";
export {
  acceptImageFile,
  createImageUploadPreparer,
  type ImageUploadPreparerOptions,
  orTell,
  PICTURE_TYPES,
  type PreparePicture,
  prepareAvatarImage,
  prepareBackgroundImage,
} from "./image-upload.ts";
export { MAX_ICON_BYTES, MAX_IMAGE_PICK_BYTES, MAX_IMAGE_SOURCE_BYTES } from "./limits.ts";
export {
  type ImageOptimizationHooks,
  type ImageOptimizationOptions,
  type ImageOptimizationResult,
  optimizeImage,
} from "./optimize-image.ts";
export { optimizeUploadIcon, optimizeUploadIconBlob } from "./upload-icon.ts";
