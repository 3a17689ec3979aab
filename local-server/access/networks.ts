/** The network of a request, which distinguishes callers that aren't signed in */

/** The part of an IP address that its user can't easily change */
export function networkOf(address = ""): string {
  const [start = "", end] = address.replace(/^::ffff:(?=\d+\.)/i, "").split("::");
  const groups = (part = "") => (part ? part.split(":") : []);
  if (end === undefined && !start.includes(":")) return start;
  const zeros = Array<string>(Math.max(0, 8 - groups(start).length - groups(end).length)).fill("0");
  // Users get billions of IPv6 addresses, but they all share the first three groups.
  return [...groups(start), ...zeros, ...groups(end)].slice(0, 3).join(":");
}
