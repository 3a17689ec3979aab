/** The network that a request comes from: where nobody is known, it tells one from another. */

/** The part of an IP address that its owner can't change at will. */
export function networkOf(address = ""): string {
  const [start = "", end] = address.replace(/^::ffff:(?=\d+\.)/i, "").split("::");
  const groups = (part = "") => (part ? part.split(":") : []);
  if (end === undefined && !start.includes(":")) return start;
  const zeros = Array<string>(Math.max(0, 8 - groups(start).length - groups(end).length)).fill("0");
  // Providers hand out newer addresses by the billion, but no larger networks than that of the first three groups.
  return [...groups(start), ...zeros, ...groups(end)].slice(0, 3).join(":");
}
