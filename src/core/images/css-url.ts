/** A picture's address as a CSS value, quoted so that nothing in it can end the value */
export function cssUrl(address: string): string {
  return `url(${JSON.stringify(address)})`;
}
