/** Pictures as the main process uses them: tray icons, window icons and screenshots. Only PNG files can be read. */
import { readFileSync } from "node:fs";
import { decodePng, encodePng, isPng, type Pixels } from "./png.ts";

interface Size {
  width: number;
  height: number;
}

export class NativeImage {
  readonly #pixels: Pixels;
  /** In points. Pictures for high-resolution displays have several pixels per point. */
  readonly #size: Size;
  #template = false;

  constructor(pixels: Pixels = { width: 0, height: 0, data: new Uint8Array() }, size: Size = pixels) {
    this.#pixels = pixels;
    this.#size = { width: size.width, height: size.height };
  }

  isEmpty(): boolean {
    return this.#pixels.data.length === 0;
  }

  getSize(): Size {
    return { ...this.#size };
  }

  getAspectRatio(): number {
    return this.isEmpty() ? 1 : this.#size.width / this.#size.height;
  }

  /**
   * Returns four bytes per pixel in Electron's order: blue, green, red and alpha. The colors are premultiplied by
   * alpha.
   */
  toBitmap(options: { scaleFactor?: number } = {}): Buffer {
    const { data } = this.#pixelsFor(options.scaleFactor);
    const bitmap = Buffer.alloc(data.length);
    for (let at = 0; at < data.length; at += 4) {
      const alpha = data[at + 3] ?? 0;
      for (let channel = 0; channel < 3; channel++) {
        bitmap[at + channel] = Math.round(((data[at + 2 - channel] ?? 0) * alpha) / 255);
      }
      bitmap[at + 3] = alpha;
    }
    return bitmap;
  }

  toPNG(): Buffer {
    return this.isEmpty() ? Buffer.alloc(0) : encodePng(this.#pixelsFor());
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.toPNG().toString("base64")}`;
  }

  /** Returns a copy with another size. If only one side is given, the proportions are kept. */
  resize(options: { width?: number; height?: number }): NativeImage {
    if (this.isEmpty()) return new NativeImage();
    const ratio = this.getAspectRatio();
    const width = Math.round(options.width ?? (options.height ?? this.#size.height) * ratio);
    const height = Math.round(options.height ?? width / ratio);
    return new NativeImage(this.#pixels, { width, height });
  }

  /** Returns the pixels for a display with this many pixels per point. */
  #pixelsFor(scaleFactor = 1): Pixels {
    const source = this.#pixels;
    const width = Math.round(this.#size.width * scaleFactor);
    const height = Math.round(this.#size.height * scaleFactor);
    if (width === source.width && height === source.height) return source;
    const data = new Uint8Array(width * height * 4);
    const [stepX, stepY] = [source.width / width, source.height / height];
    for (let y = 0, to = 0; y < height; y++) {
      for (let x = 0; x < width; x++, to += 4) {
        // The average of the area that the new pixel covers, weighted by alpha so that transparent pixels don't affect
        // the color
        const sums = [0, 0, 0, 0];
        let count = 0;
        for (let fromY = Math.floor(y * stepY); fromY < Math.max((y + 1) * stepY, Math.floor(y * stepY) + 1); fromY++) {
          for (
            let fromX = Math.floor(x * stepX);
            fromX < Math.max((x + 1) * stepX, Math.floor(x * stepX) + 1);
            fromX++
          ) {
            const at = (fromY * source.width + fromX) * 4;
            const alpha = source.data[at + 3] ?? 0;
            for (let channel = 0; channel < 3; channel++) {
              sums[channel] = (sums[channel] ?? 0) + (source.data[at + channel] ?? 0) * alpha;
            }
            sums[3] = (sums[3] ?? 0) + alpha;
            count++;
          }
        }
        const alpha = sums[3] ?? 0;
        for (let channel = 0; channel < 3; channel++)
          data[to + channel] = alpha ? Math.round((sums[channel] ?? 0) / alpha) : 0;
        data[to + 3] = Math.round(alpha / count);
      }
    }
    return { width, height, data };
  }

  isTemplateImage(): boolean {
    return this.#template;
  }

  setTemplateImage(template: boolean): void {
    this.#template = template;
  }
}

export const nativeImage = {
  createEmpty: (): NativeImage => new NativeImage(),
  /** Returns an empty image if the file doesn't exist or isn't a PNG file, like Electron. */
  createFromPath(file: string): NativeImage {
    try {
      return nativeImage.createFromBuffer(readFileSync(file));
    } catch {
      return new NativeImage();
    }
  },
  createFromBuffer(content: Buffer, size?: Partial<Size>): NativeImage {
    if (isPng(content)) return new NativeImage(decodePng(content));
    return size?.width && size.height ? nativeImage.createFromBitmap(content, size as Size) : new NativeImage();
  },
  createFromBitmap(bitmap: Buffer, options: Size & { scaleFactor?: number }): NativeImage {
    const { width, height, scaleFactor = 1 } = options;
    if (bitmap.length !== width * height * 4) throw new Error("The bitmap's length doesn't match its size.");
    const data = new Uint8Array(bitmap.length);
    for (let at = 0; at < data.length; at += 4) {
      const alpha = bitmap[at + 3] ?? 0;
      for (let channel = 0; channel < 3; channel++) {
        data[at + channel] = alpha ? Math.min(255, Math.round(((bitmap[at + 2 - channel] ?? 0) * 255) / alpha)) : 0;
      }
      data[at + 3] = alpha;
    }
    return new NativeImage({ width, height, data }, { width: width / scaleFactor, height: height / scaleFactor });
  },
};
