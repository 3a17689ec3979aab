/** `if`, `else` and `or`, which decide whether the later calls on a chain do anything. */
import type { QChain } from "./index.ts";
import { defineMembers, inTurn } from "./plugin.ts";

type Condition<Entry> = boolean | number | string | object | null | undefined | ((this: QChain<Entry>) => unknown);

declare module "./index.ts" {
  interface QChain<Entry> {
    /** The later calls on this chain act only if the condition holds. Nothing ends that but `else`: use a new chain. */
    if(condition: Condition<Entry>): this;
    /** Turns the condition in force, or puts another one in its place. */
    else(condition?: Condition<Entry>): this;
    /** If the chain is empty, calls the function, and every later call on the chain does nothing. */
    or(run?: (this: QChain<Entry>) => unknown): this;
  }
}

function holds(chain: QChain, condition: unknown): boolean {
  return Boolean(typeof condition === "function" ? condition.call(chain) : condition);
}

/** Chains begin with a list that they share, so a condition gets a list of its own. */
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
  inTurn,
);
