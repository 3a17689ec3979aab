/**
 * The pictures of the tray icon: faded while no window of the application is on screen, and with a small triangle while
 * media plays.
 */
import { type NativeImage, nativeImage, nativeTheme } from "electron";
import { getDesktopAssetPath, IS_DEV_BUILD, IS_MAC } from "../core/index.ts";
import { type Bitmap, mediaTray, playbackBadge } from "../media/index.ts";
import { isOnScreen, ownWindows } from "../state.ts";

/** The height of an icon in the menu bar of macOS */
const MENU_BAR_ICON_SIZE = 18;
/** Icons that we draw ourselves have two pixels a point there, because most Macs show as many. */
const SCALE_FACTOR = IS_MAC ? 2 : 1;
/** How much a faded icon keeps of its opacity */
const FADED = 0.45;

/** The icons that were shown in this run, by the system's theme and what they tell. */
const trayIconCache = new Map<string, NativeImage>();

/** The icon with its pixels changed by `draw`. It stays a template for the menu bar's own colour, if it was one. */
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

/** A grey, lighter copy of a picture whose colours are premultiplied by alpha, as the platform's are. */
export function faded({ bitmap, width, height }: Bitmap): Bitmap {
  const copy = Buffer.from(bitmap);
  for (let at = 0; at < copy.length; at += 4) {
    const average = (copy[at]! + copy[at + 1]! + copy[at + 2]!) / 3;
    copy.fill(Math.round(average * FADED), at, at + 3);
    copy[at + 3] = Math.round(copy[at + 3]! * FADED);
  }
  return { bitmap: copy, width, height };
}

/** The icon of an application that is on screen. */
export function getActiveTrayIcon(): NativeImage {
  // A template takes the menu bar's colour, so one picture does for both themes.
  const isTemplate = IS_MAC && !IS_DEV_BUILD;
  const theme = nativeTheme.shouldUseDarkColorsForSystemIntegratedUI && !isTemplate ? "dark" : "light";
  const fileName = IS_DEV_BUILD ? "dovenix-dev.png" : `dovenix-tray-${theme}-mode.png`;
  const icon = nativeImage.createFromPath(getDesktopAssetPath(fileName));
  if (!IS_MAC) return icon;
  const sized = icon.resize({ width: MENU_BAR_ICON_SIZE, height: MENU_BAR_ICON_SIZE });
  sized.setTemplateImage(isTemplate);
  return sized;
}

/** The icon with the triangle that says that media plays. */
export function withPlaybackBadge(icon: NativeImage): NativeImage {
  const isTemplate = IS_MAC && icon.isTemplateImage();
  const isLight = !isTemplate && nativeTheme.shouldUseDarkColorsForSystemIntegratedUI;
  return redrawn(icon, ({ bitmap, width, height }) => playbackBadge(bitmap, width, height, isLight));
}

/** The icon for what is on screen and what plays at the moment. */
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
