/** How the browser reads, draws and writes pictures, for `optimizeImage`. */

/** Something that can be drawn. */
export type DrawableImage = HTMLImageElement | HTMLVideoElement | HTMLCanvasElement | ImageBitmap | VideoFrame;

export interface DecodedImage {
  image: DrawableImage;
  /** Where the image doesn't say it itself. */
  width?: number;
  height?: number;
  /** Called once when nobody needs the image any more. */
  cleanup?(): void;
}

const SVG = "image/svg+xml";

/** Reads a file, or a data address. Photos are unpacked beside the page's thread, drawings need an element. */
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

/** Draws an image in another size. */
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

/** Writes a drawing as a file; without a quality where the format has none. */
export function encodePicture(canvas: HTMLCanvasElement, mediaType: string, quality: number | null): Promise<Blob> {
  return new Promise((resolve, reject) => {
    const take = (file: Blob | null) => (file ? resolve(file) : reject(new Error("The picture could not be written.")));
    canvas.toBlob(take, mediaType, quality ?? undefined);
  });
}

/** The content of a file as a data address. */
export function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(reader.result as string));
    reader.addEventListener("error", () => reject(reader.error ?? new Error("The picture could not be read.")));
    reader.readAsDataURL(file);
  });
}

/** Whether light passes through some pixel. */
export function isTransparent(canvas: HTMLCanvasElement): boolean {
  const pixels = canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height).data;
  for (let at = 3; at < pixels.length; at += 4) if (pixels[at]! < 255) return true;
  return false;
}
