/** `npm run bench`: runs every file of `bench/` and prints one line a figure. Arguments choose files by name. */
import { readdirSync } from "node:fs";
import { runnerImport } from "vite";
import { build } from "./build.ts";

/** One measured figure. */
export interface Figure {
  name: string;
  value: number;
  unit: string;
}

/** What every file of `bench/` exports. */
export interface Bench {
  measure(): Promise<Figure[]>;
}

/** The middle one of several measurements, which a single slow one doesn't move. */
export function median(values: readonly number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? Number.NaN;
}

export async function main(args: string[]): Promise<void> {
  await build();
  const files = readdirSync("bench")
    .filter((file) => file.endsWith(".ts"))
    .filter((file) => !args.length || args.some((word) => file.includes(word)));
  if (!files.length) throw new Error(`No file of bench/ is called ${args.join(" or ")}.`);
  for (const file of files.sort()) {
    const { module } = await runnerImport<Bench>(`${process.cwd()}/bench/${file}`, { configFile: false });
    for (const { name, value, unit } of await module.measure()) {
      console.log(`${name}: ${value >= 100 ? Math.round(value) : value.toFixed(1)} ${unit}`);
    }
  }
}
