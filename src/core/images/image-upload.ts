/** Prepares pictures between the user's choice and the upload. */
import { isYes } from "../../../shared/protocol/index.ts";
import { showHardMessage } from "../notices/index.ts";
import { lang } from "../texts/index.ts";
import { createAvatarPreviewSetter } from "./avatar-preview.ts";
import { MAX_IMAGE_PICK_BYTES, MAX_IMAGE_SOURCE_BYTES } from "./limits.ts";
import { type ImageOptimizationHooks, LOSSLESS, LOSSY, optimizeImage } from "./optimize-image.ts";
import { canReadCanvas } from "./picture-tools.ts";

/** The types that can be selected, in the format of `accept` */
export const PICTURE_TYPES = "image/png,image/jpeg,image/gif,image/webp";

const AVATAR_SIZE = 300;
const AVATAR_BYTES = 640 * 1024;
/** The largest size that the server accepts */
const BACKGROUND_SIZE = 2048;
const BACKGROUND_BYTES = 1.9 * 1024 * 1024;

/** Converts the selected file for the upload; null if it can't be used. */
export type PreparePicture = (file: File) => Promise<Blob | null>;

export interface ImageUploadPreparerOptions {
  /** The elements that show the picture */
  elements(): Iterable<HTMLElement>;
  /** The stored picture */
  icon(): string;
  /** The base address of pictures given by name; the account server by default */
  contentUrl?: string;
  success(answer: unknown): unknown;
  /** Called when the picture couldn't be uploaded. */
  failure?(): unknown;
}

/** The callbacks of a single upload */
interface UploadCallbacks {
  success?(answer: unknown): unknown;
  failure?(): unknown;
  onDiscard?(): unknown;
}

/** Options for uploading an account's picture. It is shown immediately, and removed again if the upload fails. */
export function createImageUploadPreparer(
  { contentUrl, elements, failure, icon, success }: ImageUploadPreparerOptions,
  prepare: PreparePicture = prepareAvatarImage,
) {
  return {
    settleOnMaintenance: true,
    async prepareFile(this: UploadCallbacks, file: File): Promise<Blob | null> {
      const picture = await withErrorMessage(prepare)(file);
      if (!picture) return null;
      const address = URL.createObjectURL(picture);
      const setters = [...elements()].map((element) => createAvatarPreviewSetter(element, icon(), contentUrl));
      for (const show of setters) void show(address);
      const end = async (stored?: string) => {
        await Promise.all(setters.map((show) => show(stored)));
        URL.revokeObjectURL(address);
      };
      this.success = (answer) => {
        const { icon: stored, success: isStored } = answer as { icon?: string; success?: unknown };
        void end(isYes(isStored) ? stored : undefined);
        return success(answer);
      };
      this.failure = () => {
        void end();
        return failure?.();
      };
      this.onDiscard = () => void end();
      return picture;
    },
  };
}

/** Shows a message if the selected file can't be used. Otherwise users would just try it again. */
export function withErrorMessage(prepare: PreparePicture): PreparePicture {
  return async (file) => {
    const picture = await prepare(file);
    if (!picture) {
      const text = canReadCanvas()
        ? "[[This file can’t be used as a picture. Choose a PNG, JPEG, GIF or WebP picture of up to 5 MB. =picuse]]"
        : "[[Your browser doesn’t let this page shrink pictures. Allow it in the address bar, and try again. =picshr]]";
      showHardMessage(lang(text));
    }
    return picture;
  };
}

/** Creates the picture of an account; null if the file can't be used. */
export async function prepareAvatarImage(file: File, hooks: ImageOptimizationHooks = {}): Promise<Blob | null> {
  if (!file.size || file.size > MAX_IMAGE_SOURCE_BYTES) return null;
  const settings = {
    targetBytes: AVATAR_BYTES,
    maxWidth: AVATAR_SIZE,
    maxHeight: AVATAR_SIZE,
    allowedFormats: [LOSSLESS, LOSSY],
    preserveTransparency: true,
    maxQuality: 0.92,
    minQuality: 0.92,
    scaleAttempts: [1],
  };
  const result = await optimizeImage(file, settings, hooks);
  return result.ok && result.bytes <= AVATAR_BYTES ? result.blob : null;
}

/** Creates a background picture; null if the file can't be used. */
export async function prepareBackgroundImage(file: File): Promise<Blob | null> {
  const picture = await acceptImageFile(file);
  if (!picture) return null;
  const settings = {
    targetBytes: BACKGROUND_BYTES,
    maxWidth: BACKGROUND_SIZE,
    maxHeight: BACKGROUND_SIZE,
    allowedFormats: [LOSSY],
    maxQuality: 0.9,
    minQuality: 0.6,
  };
  const result = await optimizeImage(picture, settings);
  return result.ok && result.bytes <= BACKGROUND_BYTES ? result.blob : null;
}

/** Returns the selected file unchanged, or null if it isn't a picture or is too large. */
export async function acceptImageFile(file: File): Promise<File | null> {
  const isPicture = PICTURE_TYPES.split(",").includes(file.type);
  return isPicture && file.size > 0 && file.size <= MAX_IMAGE_PICK_BYTES ? file : null;
}
