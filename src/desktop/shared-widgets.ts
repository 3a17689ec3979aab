/** What the page knows of the players that the main process draws into its canvases. */

/** Whether every such canvas on screen has been drawn at its present size; true for a page without any. */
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
