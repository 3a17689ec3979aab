/**
 * Replaces the photo service, which would need a key and a network, with a dozen pictures that this server draws
 * itself. They are searched, paged and credited like photos.
 */
import type { BackgroundPicture } from "../../shared/protocol/index.ts";

/** The path below which they are served */
export const PHOTO_PATH = "/images/photos/";

/** The number of pictures per page */
const PAGE = 6;
const [WIDTH, HEIGHT] = [1600, 1000];

interface Scene {
  name: string;
  photographer: string;
  /** Search terms in addition to the name */
  words: string;
  /** From top to bottom */
  sky: readonly string[];
  /** The sun or moon: its position, radius and color */
  light: readonly [x: number, y: number, radius: number, color: string];
  /** Hills from far to near, and how rough they are */
  hills: readonly string[];
  rough: number;
  stars?: number;
}

const SCENES: readonly Scene[] = [
  {
    name: "Evening lake",
    photographer: "Ines Rademacher",
    words: "water see abend blue blau",
    sky: ["#28476b", "#7c8da6", "#f6cf9c"],
    light: [1090, 560, 46, "#fff0c9"],
    hills: ["#7a7f94", "#43536b", "#1d2f45"],
    rough: 60,
  },
  {
    name: "Spring meadow",
    photographer: "Tomás Arrieta",
    words: "green grün wiese frühling morning",
    sky: ["#bfe0ea", "#e9f3dd"],
    light: [420, 260, 60, "#fffbe6"],
    hills: ["#a9cf9a", "#78ad6d", "#4d8450"],
    rough: 30,
  },
  {
    name: "Polar night",
    photographer: "Sunniva Eide",
    words: "stars sterne nacht winter dark dunkel",
    sky: ["#070b1c", "#12264a", "#1f5a63"],
    light: [1240, 210, 38, "#f0efe0"],
    hills: ["#16243a", "#0c1526"],
    rough: 90,
    stars: 160,
  },
  {
    name: "Red desert",
    photographer: "Amira Benali",
    words: "sand wüste dunes dünen warm orange",
    sky: ["#f3b27a", "#f8d9ae"],
    light: [300, 380, 70, "#fff2d2"],
    hills: ["#d98b5b", "#bd6441", "#8e402f"],
    rough: 22,
  },
  {
    name: "Mountain dawn",
    photographer: "Jakob Zurbriggen",
    words: "peaks berge alpen alps morgen pink rosa",
    sky: ["#3d4a78", "#a98bb0", "#f4c4b8"],
    light: [800, 520, 40, "#ffe9dc"],
    hills: ["#8f86ad", "#5d5c89", "#33385f", "#1b2142"],
    rough: 140,
  },
  {
    name: "Quiet fog",
    photographer: "Mei Takahara",
    words: "grey grau nebel forest wald calm",
    sky: ["#c9d0d3", "#e6e8e6"],
    light: [1100, 320, 50, "#f8f8f2"],
    hills: ["#b4bdbf", "#8d9a9c", "#647476", "#3f5052"],
    rough: 70,
  },
  {
    name: "Summer coast",
    photographer: "Nils Thorup",
    words: "sea meer beach strand sommer blue blau",
    sky: ["#4fa3d1", "#bfe3ef"],
    light: [1260, 230, 62, "#fffbe0"],
    hills: ["#5fb3b8", "#2f8793", "#e5cf9f"],
    rough: 14,
  },
  {
    name: "Autumn hills",
    photographer: "Clara Montrose",
    words: "herbst forest wald orange gold",
    sky: ["#d9b08c", "#f2dcc0"],
    light: [520, 300, 54, "#fff3da"],
    hills: ["#c98a4b", "#a35a32", "#6b3a2a"],
    rough: 80,
  },
  {
    name: "Lavender field",
    photographer: "Luc Ferrandon",
    words: "purple lila flowers blumen sommer",
    sky: ["#8fa8d8", "#e7cfe6"],
    light: [980, 340, 50, "#fff1e6"],
    hills: ["#a78bc9", "#7c5fa8", "#4e3b7c"],
    rough: 18,
  },
  {
    name: "Night valley",
    photographer: "Dario Pellegrin",
    words: "stars sterne nacht dark dunkel berge",
    sky: ["#0b0d17", "#232a4d", "#4b3e66"],
    light: [360, 220, 30, "#fbf5dc"],
    hills: ["#2b2c4a", "#191b33", "#0d0f1f"],
    rough: 120,
    stars: 120,
  },
  {
    name: "Winter morning",
    photographer: "Oda Lindqvist",
    words: "snow schnee white weiß cold kalt",
    sky: ["#a9c4dc", "#f3eef0"],
    light: [700, 330, 48, "#fffdf6"],
    hills: ["#d3dfe9", "#b4c8da", "#eef4f8"],
    rough: 60,
  },
  {
    name: "City dusk",
    photographer: "Priya Raman",
    words: "stadt abend pink rosa skyline",
    sky: ["#2c2f5b", "#a0578a", "#f59b7a"],
    light: [1180, 600, 64, "#ffd9a8"],
    hills: ["#5a3c6e", "#2d2547"],
    rough: 45,
  },
];

const idOf = ({ name }: Scene) => name.toLowerCase().replaceAll(" ", "-");

/** The photos for a search text, page by page; all photos for an empty one */
export function findPhotos(text: string, page: number): BackgroundPicture[] {
  const wanted = text.toLowerCase().split(/\s+/).filter(Boolean);
  const start = (Math.max(page, 1) - 1) * PAGE;
  return SCENES.filter((scene) => {
    const words = `${scene.name} ${scene.photographer} ${scene.words}`.toLowerCase();
    return wanted.every((word) => words.includes(word));
  })
    .slice(start, start + PAGE)
    .map((scene) => {
      const address = `${PHOTO_PATH}${idOf(scene)}.svg`;
      const { photographer } = scene;
      return { id: idOf(scene), thumb: address, medium: address, full: address, link: address, photographer };
    });
}

/** Pseudo-random numbers from 0 to 1, reproducible with the seed */
function chance(seed: number): () => number {
  let state = seed * 7919 + 17;
  return () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}

function draw({ hills, light, rough, sky, stars = 0 }: Scene, seed: number): string {
  const next = chance(seed + 1);
  const stops = sky
    .map((color, index) => `<stop offset="${index / (sky.length - 1)}" stop-color="${color}"/>`)
    .join("");
  const dots = Array.from({ length: stars }, () => {
    const [x, y, size] = [next() * WIDTH, next() * HEIGHT * 0.6, 0.6 + next() * 1.4];
    return `<circle cx="${x.toFixed(0)}" cy="${y.toFixed(0)}" r="${size.toFixed(1)}"/>`;
  }).join("");
  const [x, y, radius, color] = light;
  const ridges = hills.map((fill, index) => {
    const base = HEIGHT * (0.58 + (0.34 * index) / hills.length);
    const waves = Array.from({ length: 4 }, (_, wave) => ({
      length: (2 + 3 * wave) / WIDTH,
      shift: next() * 6,
      height: (rough * (0.6 + next())) / (wave + 1),
    }));
    const points = Array.from({ length: 81 }, (_, step) => {
      const at = step * 20;
      const up = waves.reduce((sum, { height, length, shift }) => sum + height * Math.sin(at * length * 3 + shift), 0);
      return `${at} ${(base - up).toFixed(0)}`;
    });
    return `<path fill="${fill}" d="M0 ${HEIGHT}L${points.join("L")}L${WIDTH} ${HEIGHT}z"/>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" width="${WIDTH}" height="${HEIGHT}" preserveAspectRatio="xMidYMid slice"><linearGradient id="s" x2="0" y2="1">${stops}</linearGradient><path fill="url(#s)" d="M0 0h${WIDTH}v${HEIGHT}H0z"/><g fill="#fff" opacity=".8">${dots}</g><circle cx="${x}" cy="${y}" r="${radius}" fill="${color}"/>${ridges.join("")}</svg>`;
}

/** Serves one of the pictures by its file name. */
export function servePhoto(file: string): Response {
  const index = SCENES.findIndex((scene) => `${idOf(scene)}.svg` === file);
  if (index < 0) return new Response("There is no such picture.", { status: 404 });
  return new Response(draw(SCENES[index]!, index), {
    headers: { "Content-Type": "image/svg+xml", "Cache-Control": "public, max-age=86400" },
  });
}
