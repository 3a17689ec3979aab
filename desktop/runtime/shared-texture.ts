/** Carries pictures from one page to another. The platform hands over memory of the graphics card; here they are JPEG files as text. */
import type { WebFrame } from "./web-frame.ts";

interface Texture {
  textureInfo: { data: string };
  release(): void;
}

interface ImportedTexture {
  data: string;
  release(): void;
}

/** A picture as the event of its page hands it over. */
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
