/** The windows that can be captured: those of the application, each with a picture of its page. */
import { BrowserWindow } from "./browser-window.ts";
import { type NativeImage, nativeImage } from "./native-image.ts";

export interface CaptureSource {
  id: string;
  name: string;
  thumbnail: NativeImage;
  display_id: string;
  appIcon: null;
}

export const desktopCapturer = {
  async getSources(options: {
    types: string[];
    thumbnailSize?: { width: number; height: number };
  }): Promise<CaptureSource[]> {
    if (options.types.includes("screen")) throw new Error("The Chromium runtime can't capture screens, only windows.");
    const { width: maxWidth, height: maxHeight } = options.thumbnailSize ?? { width: 150, height: 150 };
    const windows = BrowserWindow.getAllWindows().filter((window) => window.isVisible() && !window.isMinimized());
    return Promise.all(
      windows.map(async (window) => {
        let thumbnail = nativeImage.createEmpty();
        if (maxWidth && maxHeight) {
          const picture = await window.capturePage();
          const { width, height } = picture.getSize();
          const scale = Math.min(maxWidth / width, maxHeight / height);
          thumbnail = picture.resize({ width: Math.round(width * scale), height: Math.round(height * scale) });
        }
        return { id: window.getMediaSourceId(), name: window.getTitle(), thumbnail, display_id: "", appIcon: null };
      }),
    );
  },
};
