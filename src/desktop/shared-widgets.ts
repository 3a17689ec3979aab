/** The players that the main process draws into canvases of the page */

/** Whether every visible canvas has been drawn at its current size; true if there are none */
export function sharedWidgetsPainted(page: Window = window): boolean {
  const canvases = page.document.querySelectorAll<HTMLCanvasElement>("canvas[data-shared-widget]");
  return [...canvases].every((canvas) => {
    const { height, width } = canvas.getBoundingClientRect();
    if (width < 2 || height < 2) return true;
    const scale = page.devicePixelRatio;
    const isLarge = canvas.width >= width * scale - 2 && canvas.height >= height * scale - 2;
    return isLarge && Math.abs((canvas.width * height) / (canvas.height * width) - 1) <= 0.02;
  });
}
