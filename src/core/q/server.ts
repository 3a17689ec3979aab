/** The way to the server, offered to chains as well: the request's callbacks then run with the chain as `this`. */

import { request } from "../../server/requests/request.ts";
import type { RequestParams } from "../../server/requests/request-params.ts";
import { defineMembers, inTurn } from "./plugin.ts";

declare module "./index.ts" {
  interface QChain<Entry> {
    /** Sends a request in its turn, with the chain as `this` of its callbacks. */
    request<Answer>(params: RequestParams<Answer>): this;
  }
}

defineMembers(
  {
    request(params) {
      void request.call(this, params);
      return this;
    },
  },
  inTurn,
);
