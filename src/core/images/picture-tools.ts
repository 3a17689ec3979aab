/** How the browser decodes, draws and encodes pictures, for `optimizeImage` */

/** Anything that can be drawn on a canvas */
export type DrawableImage = HTMLImageElement | HTMLVideoElement | HTMLCanvasElement | ImageBitmap | VideoFrame;

export interface DecodedImage {
  image: DrawableImage;
  /** Needed if the image doesn't know its own size. */
  width?: number;
  height?: number;
  /** Called once when the image is no longer needed. */
  cleanup?(): void;
}

const SVG = "image/svg+xml";

/** Decodes a file or a data URL. Photos are decoded outside the main thread; SVG images need an element. */
export async function decodePicture(source: Blob | string): Promise<DecodedImage> {
  if (typeof source !== "string" && source.type !== SVG) {
    const image = await createImageBitmap(source);
    return { image, cleanup: () => image.close() };
  }
  const image = new Image();
  const address = typeof source === "string" ? source : URL.createObjectURL(source);
  const cleanup = () => {
    if (address !== source) URL.revokeObjectURL(address);
  };
  image.src = address;
  try {
    await image.decode();
  } catch (error) {
    cleanup();
    throw error;
  }
  return { image, cleanup };
}

/**
 * Whether canvases can be read. To prevent tracking, Firefox can return random pixels instead, until the user allows the
 * site to read them.
 */
export function canReadCanvas(): boolean {
  const context = document.createElement("canvas").getContext("2d", { willReadFrequently: true })!;
  context.fillRect(0, 0, 4, 4);
  const pixels = context.getImageData(0, 0, 4, 4).data;
  // Weaker protection only changes colors slightly.
  return pixels.every((value, at) => at % 4 === 3 || value < 8);
}

/** Draws an image at another size. */
export async function renderPicture(image: DrawableImage, width: number, height: number): Promise<HTMLCanvasElement> {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d");
  if (!context) throw new Error("Image canvas could not be created.");
  context.imageSmoothingQuality = "high";
  context.drawImage(image, 0, 0, width, height);
  return canvas;
}

/** Encodes a canvas as a file. `quality` is null for lossless formats. */
export function encodePicture(canvas: HTMLCanvasElement, mediaType: string, quality: number | null): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const take = (file: Blob | null) => (file ? resolve(file) : reject(new Error("The picture could not be written.")));
    canvas.toBlob(take, mediaType, quality ?? undefined);
  });
}

/** The content of a file as a data URL */
export function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(reader.result as string));
    reader.addEventListener("error", () => reject(reader.error ?? new Error("The picture could not be read.")));
    reader.readAsDataURL(file);
  });
}

/** Whether any pixel is transparent */
export function isTransparent(canvas: HTMLCanvasElement): boolean {
  const pixels = canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height).data;
  for (let at = 3; at < pixels.length; at += 4) if (pixels[at]! < 255) return true;
  return false;
}
