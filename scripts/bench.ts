/** `npm run bench`: runs every file in `bench/` and prints one line per result. Arguments select files by name. */
import { readdirSync } from "node:fs";
import { runnerImport } from "vite";
import { build } from "./build.ts";

/** A measured value */
export interface Figure {
  name: string;
  value: number;
  unit: string;
}

/** The exports of every file in `bench/` */
export interface Bench {
  measure(): Promise<Figure[]>;
}

/** Returns the median of several measurements, which a single slow one doesn't affect. */
export function median(values: readonly number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? Number.NaN;
}

export async function main(args: string[]): Promise<void> {
  await build();
  const all = readdirSync("bench").filter((file) => file.endsWith(".ts"));
  const unknown = args.filter((word) => !all.some((file) => file.includes(word)));
  if (unknown.length) throw new Error(`There is no file ${unknown.join(" or ")} in bench/.`);
  const files = all.filter((file) => !args.length || args.some((word) => file.includes(word)));
  for (const file of files.sort()) {
    const { module } = await runnerImport<Bench>(`${process.cwd()}/bench/${file}`, { configFile: false });
    for (const { name, value, unit } of await module.measure()) {
      console.log(`${name}: ${value >= 100 ? Math.round(value) : value.toFixed(1)} ${unit}`);
    }
  }
}
