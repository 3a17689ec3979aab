/**
 * Draws a sketch of the current look if the user has made it themselves: there is no picture of it, but the page has
 * its colors.
 */

const LISTS = [
  [160, 96, 7],
  [424, 96, 4],
] as const;
const ROW = 46;

function drawList([x, y, rows]: (typeof LISTS)[number]): string {
  const lines = Array.from({ length: rows }, (_, row) => {
    const top = y + 22 + row * ROW;
    const width = 96 + ((row * 53 + x) % 70);
    return `<rect x="${x + 18}" y="${top}" width="18" height="18" rx="5" opacity=".4"/><rect x="${x + 50}" y="${top + 4}" width="${width}" height="10" rx="5" opacity=".75"/>`;
  });
  const frame = `<rect class="list" x="${x}" y="${y}" width="240" height="${rows * ROW + 16}" rx="14"/>`;
  return frame + lines.join("");
}

/** The data URL of the sketch */
export function sketchLook(): string {
  const list = document.querySelector(".menuList") ?? document.documentElement;
  const color = (element: Element, name: string) => getComputedStyle(element).getPropertyValue(name).trim();
  const styles = [
    `svg{background:${color(document.documentElement, "--desk")};fill:${color(list, "--ink")}}`,
    `.list{fill:${color(list, "--paper")};stroke:${color(list, "--ink")};stroke-opacity:.12}`,
  ];
  const head = `<circle cx="36" cy="36" r="12" opacity=".75"/><rect x="270" y="22" width="260" height="28" rx="14" opacity=".1"/>`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="500" viewBox="0 0 800 500"><style>${styles.join("")}</style>${head}${LISTS.map(drawList).join("")}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
}
