/** For tests: texts in the form that pages seal them in. Whoever has the generation can open them. */

export function seal(text: string, generation: number): string {
  return text && Buffer.from(`${generation}|${text}`.padEnd(31)).toString("base64");
}

/** Throws for a text that another generation has sealed. */
export function open(text: string, generation: number): string {
  if (!text || !generation) return text;
  const [, by, plain] = /^(\d+)\|(.*?) *$/s.exec(Buffer.from(text, "base64").toString()) ?? [];
  if (Number(by) !== generation) throw new Error(`Generation ${generation} doesn't open "${text}".`);
  return plain!;
}
