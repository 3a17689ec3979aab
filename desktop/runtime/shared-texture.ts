/**
 * Passes pictures from one page to another. Electron shares the memory of the graphics card; here they are JPEG files
 * as text.
 */
import type { WebFrame } from "./web-frame.ts";

interface Texture {
  textureInfo: { data: string };
  release(): void;
}

interface ImportedTexture {
  data: string;
  release(): void;
}

/** Returns a picture in the format of the "paint" event. */
export function textureOf(data: string): Texture {
  return { textureInfo: { data }, release: () => {} };
}

export const sharedTexture = {
  importSharedTexture: (
    options: Pick<Texture, "textureInfo"> & { allReferencesReleased?(): void },
  ): ImportedTexture => ({
    data: options.textureInfo.data,
    release: () => options.allReferencesReleased?.(),
  }),
  async sendSharedTexture(
    options: { frame: WebFrame; importedSharedTexture: ImportedTexture },
    ...args: unknown[]
  ): Promise<void> {
    options.frame.sendPicture(options.importedSharedTexture.data, args);
  },
};
