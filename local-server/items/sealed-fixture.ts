/** For tests: texts in the form in which pages encrypt them, but readable. */

export function seal(text: string, generation: number): string {
  return text && Buffer.from(`${generation}|${text}`.padEnd(31)).toString("base64");
}

/** Throws for a text encrypted with another generation. */
export function open(text: string, generation: number): string {
  if (!text || !generation) return text;
  const [, by, plain] = /^(\d+)\|(.*?) *$/s.exec(Buffer.from(text, "base64").toString()) ?? [];
  if (Number(by) !== generation) throw new Error(`Generation ${generation} can't decrypt "${text}".`);
  return plain!;
}
