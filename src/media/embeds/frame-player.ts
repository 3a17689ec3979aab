/** Players that are a page of their service in a frame: the address of that page, and building the frame on demand */
import type { EmbedBuildOptions, EmbedProviderDefinition } from "../types/index.ts";

/**
 * A page of a service. `path` is already encoded, as in the saved address. It can't change the host, because the slash
 * before it ends the host's name.
 */
export function serviceUrl(origin: string, path: string, query: Readonly<Record<string, string>> = {}): URL {
  const page = new URL(`${origin}/${path}`);
  for (const [name, value] of Object.entries(query)) page.searchParams.set(name, value);
  return page;
}

/** The `load` of a provider that consists only of a frame */
export function framePlayer(
  addressOf: (id: string, options: EmbedBuildOptions) => URL,
): EmbedProviderDefinition["load"] {
  return async () => {
    const { makeFrame } = await import("./players/service-frame.ts");
    return { build: (id, options) => ({ element: makeFrame(addressOf(id, options)) }) };
  };
}
