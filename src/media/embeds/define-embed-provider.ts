/** Creates a provider from its description. The code of its player is loaded when the first one is built. */
import type { EmbedProvider, EmbedProviderDefinition } from "../types/index.ts";

/** Adds `build` to a description. */
export function defineEmbedProvider({ load, ...description }: EmbedProviderDefinition): EmbedProvider {
  return {
    ...description,
    async build(id, options = {}) {
      const isWanted = () => options.isCurrent?.() !== false;
      if (!isWanted()) return null;
      const { build } = await load();
      return isWanted() ? build(id, options) : null;
    },
  };
}
