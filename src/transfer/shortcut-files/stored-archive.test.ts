import { strFromU8, unzipSync } from "fflate";
import { expect, it } from "vitest";
import { StoredArchive } from "./stored-archive.ts";

it("can be read by other programs, even with more files than old archives support", async () => {
  const archive = new StoredArchive();
  const count = 66_000;
  for (let number = 0; number < count; number++) archive.add(`ä/${number}`, `Größe ${number}`, { mode: 0o100755 });
  archive.add("long", "x".repeat(300_000));
  const files = unzipSync(new Uint8Array(await archive.end().arrayBuffer()));
  expect(Object.keys(files)).toHaveLength(count + 1);
  expect(strFromU8(files[`ä/${count - 1}`]!)).toBe(`Größe ${count - 1}`);
  expect(files["long"]).toHaveLength(300_000);
});
