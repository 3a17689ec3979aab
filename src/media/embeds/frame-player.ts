/** Players that are a page of their service, shown in a frame: where such a page lies, and how its frame is built on demand. */
import type { EmbedBuildOptions, EmbedProviderDefinition } from "../types/index.ts";

/**
 * A page of a service. `path` is encoded already, as it stood in the address that people saved. It can lead to no other host: the
 * slash before it ends the name of this one.
 */
export function servicePage(origin: string, path: string, query: Readonly<Record<string, string>> = {}): URL {
  const page = new URL(`${origin}/${path}`);
  for (const [name, value] of Object.entries(query)) page.searchParams.set(name, value);
  return page;
}

/** The `load` of a provider that has nothing but its frame */
export function framePlayer(
  addressOf: (id: string, options: EmbedBuildOptions) => URL,
): EmbedProviderDefinition["load"] {
  return async () => {
    const { makeFrame } = await import("./players/service-frame.ts");
    return { build: (id, options) => ({ element: makeFrame(addressOf(id, options)) }) };
  };
}
