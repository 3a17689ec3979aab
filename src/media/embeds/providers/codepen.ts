/** See "Embedded Pens". */
import { embedOrigin } from "../../../../shared/protocol/index.ts";
import type { EmbedProviderDefinition } from "../../types/index.ts";
import { framePlayer, serviceUrl } from "../frame-player.ts";

export const codepen: EmbedProviderDefinition = {
  name: "CodePen",
  patterns: [/codepen\.io\/([^/?#]+\/(?:pen|full|details)\/[^/?#]+)/],
  skeleton: () => ({ shape: "board", height: 300 }),
  load: framePlayer((id) => serviceUrl(embedOrigin("codepen"), id.replace(/\/(?:pen|full|details)\//, "/embed/"))),
};
