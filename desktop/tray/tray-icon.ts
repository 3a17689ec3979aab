/**
 * The images of the tray icon. It is faded while no window is visible, and has a small triangle while media is playing.
 */
import { type NativeImage, nativeImage, nativeTheme } from "electron";
import { getDesktopAssetPath, IS_DEV_BUILD, IS_MAC } from "../core/index.ts";
import { type Bitmap, mediaTray, playbackBadge } from "../media/index.ts";
import { isOnScreen, ownWindows } from "../state.ts";

/** The height of an icon in the menu bar of macOS */
const MENU_BAR_ICON_SIZE = 18;
/** On macOS, the icons that we draw ourselves have two pixels per point, like most Macs. */
const SCALE_FACTOR = IS_MAC ? 2 : 1;
/** The opacity of a faded icon */
const FADED = 0.45;

/** The icons that have been used so far, by theme and state */
const trayIconCache = new Map<string, NativeImage>();

/** Changes the pixels of an icon with `draw`. Template images stay templates. */
function redrawn(icon: NativeImage, draw: (source: Bitmap) => Bitmap): NativeImage {
  const { width, height } = icon.getSize();
  const drawn = draw({
    bitmap: icon.toBitmap({ scaleFactor: SCALE_FACTOR }),
    width: width * SCALE_FACTOR,
    height: height * SCALE_FACTOR,
  });
  const image = nativeImage.createFromBitmap(drawn.bitmap, {
    width: drawn.width,
    height: drawn.height,
    scaleFactor: SCALE_FACTOR,
  });
  if (IS_MAC) image.setTemplateImage(icon.isTemplateImage());
  return image;
}

/** Returns a gray, lighter copy of a picture whose colors are premultiplied by alpha, as in Electron. */
export function faded({ bitmap, width, height }: Bitmap): Bitmap {
  const copy = Buffer.from(bitmap);
  for (let at = 0; at < copy.length; at += 4) {
    const average = (copy[at]! + copy[at + 1]! + copy[at + 2]!) / 3;
    copy.fill(Math.round(average * FADED), at, at + 3);
    copy[at + 3] = Math.round(copy[at + 3]! * FADED);
  }
  return { bitmap: copy, width, height };
}

/** Returns the icon for when the application is on screen. */
export function getActiveTrayIcon(): NativeImage {
  // The menu bar sets the color of template images, so both themes use the same picture.
  const isTemplate = IS_MAC && !IS_DEV_BUILD;
  const theme = nativeTheme.shouldUseDarkColorsForSystemIntegratedUI && !isTemplate ? "dark" : "light";
  const fileName = IS_DEV_BUILD ? "dovenix-dev.png" : `dovenix-tray-${theme}-mode.png`;
  const icon = nativeImage.createFromPath(getDesktopAssetPath(fileName));
  if (!IS_MAC) return icon;
  const sized = icon.resize({ width: MENU_BAR_ICON_SIZE, height: MENU_BAR_ICON_SIZE });
  sized.setTemplateImage(isTemplate);
  return sized;
}

/** Returns the icon with the triangle that shows that media is playing. */
export function withPlaybackBadge(icon: NativeImage): NativeImage {
  const isTemplate = IS_MAC && icon.isTemplateImage();
  const isLight = !isTemplate && nativeTheme.shouldUseDarkColorsForSystemIntegratedUI;
  return redrawn(icon, ({ bitmap, width, height }) => playbackBadge(bitmap, width, height, isLight));
}

/** Returns the icon for the current state of windows and media. */
export function getTrayIcon(): NativeImage {
  const isVisible = ownWindows().some(isOnScreen);
  const isPlaying = mediaTray.snapshot()?.playing === true;
  const key = `${nativeTheme.shouldUseDarkColorsForSystemIntegratedUI} ${isVisible} ${isPlaying}`;
  const known = trayIconCache.get(key);
  if (known) return known;
  const active = getActiveTrayIcon();
  const icon = isVisible ? active : redrawn(active, faded);
  const shown = isPlaying ? withPlaybackBadge(icon) : icon;
  trayIconCache.set(key, shown);
  return shown;
}
