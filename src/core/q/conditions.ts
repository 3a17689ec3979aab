/** `if`, `else` and `or`, which determine whether later calls on a chain have an effect */
import type { QChain } from "./index.ts";
import { alwaysQueued, defineMembers } from "./plugin.ts";

type Condition<Entry> = boolean | number | string | object | null | undefined | ((this: QChain<Entry>) => unknown);

declare module "./index.ts" {
  interface QChain<Entry> {
    /**
     * Later calls on this chain only have an effect if the condition is true. Only `else` changes that; otherwise use a
     * new chain.
     */
    if(condition: Condition<Entry>): this;
    /** Inverts the current condition, or replaces it. */
    else(condition?: Condition<Entry>): this;
    /** If the chain is empty, calls the function. All later calls on the chain then do nothing. */
    or(run?: (this: QChain<Entry>) => unknown): this;
  }
}

function holds(chain: QChain, condition: unknown): boolean {
  return Boolean(typeof condition === "function" ? condition.call(chain) : condition);
}

/** New chains share one list of conditions, so copy it before changing it. */
function setCondition(chain: QChain, level: number, value: boolean): QChain {
  chain.conditions = [...chain.conditions.slice(0, level), value];
  chain.condition_count = level;
  return chain;
}

defineMembers({
  if(condition) {
    return setCondition(this, this.condition_count + 1, holds(this, condition));
  },
  else(condition) {
    const level = this.condition_count;
    return setCondition(this, level, condition === undefined ? !this.conditions[level] : holds(this, condition));
  },
});

defineMembers(
  {
    or(run) {
      if (this.length) return this;
      this.orFired = true;
      run?.call(this);
      return this;
    },
  },
  alwaysQueued,
);
