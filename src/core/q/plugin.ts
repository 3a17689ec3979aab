/** Defines the members of chains: those of the library, and those that other subsystems add with `q.plugin`. */
import { members } from "./chain.ts";
import type { QChain } from "./index.ts";
import { BYPASS_QUEUE, queueGate } from "./queue.ts";

type AnyFunction = (...args: never[]) => unknown;

export type MemberName = {
  [Name in keyof QChain]-?: Name extends string ? (QChain[Name] extends AnyFunction ? Name : never) : never;
}[keyof QChain];

type AnyBody = (this: QChain, ...args: never[]) => unknown;

/** The type of a member's implementation: its declared type, or any function if it is overloaded */
type MemberBody<Member> = Member extends (...args: infer Args) => infer Result
  ? ((...args: Args) => Result) extends Member
    ? (this: QChain, ...args: Args) => Result
    : AnyBody
  : AnyBody;

type MemberBodies = { [Name in MemberName]?: MemberBody<QChain[Name]> };

/** Whether a call has to wait while its nodes are paused */
type Gate = (args: readonly unknown[]) => boolean;

/** The gate of members that change the page: they always wait. */
export const alwaysQueued: Gate = () => true;

/** The gate of members that write if the argument at this index is given, and otherwise read. Reading never waits. */
export function queuedWithArgument(place: number): Gate {
  return (args) => args[place] !== undefined && args[place] !== null;
}

const atOnce: Gate = () => false;

/**
 * Adds a member to all chains, under one or several names, and replaces an earlier one of that name. Declare it in the
 * interface `QChain`. It does nothing while the chain's condition is false or after `or` has run.
 */
export function plugin<Name extends MemberName>(
  name: Name | readonly Name[],
  body: MemberBody<QChain[Name]>,
  gate = atOnce,
): void {
  for (const one of typeof name === "string" ? [name] : name) define(one, body as AnyFunction, gate);
}

/** Adds members of the library. */
export function defineMembers(bodies: MemberBodies, gate = atOnce): void {
  for (const [name, body] of Object.entries(bodies)) define(name, body as AnyFunction, gate);
}

function define(name: string, body: AnyFunction, gate: Gate): void {
  const act = body as (this: QChain, ...args: unknown[]) => unknown;
  const isElse = name === "else";
  // `if` and `else` wait before the condition is checked, because calls that wait before them may change it.
  const isCondition = isElse || name === "if";
  members[name] = function (this: QChain, ...args: unknown[]): unknown {
    if (this.orFired) return this;
    if (isCondition && !hasTurn(this, name, args)) return this;
    if (!isElse && !this.conditions[this.condition_count]) return this;
    if (!isCondition && gate(args) && !hasTurn(this, name, args)) return this;
    return act.apply(this, args);
  };
}

function hasTurn(chain: QChain, name: string, args: unknown[]): boolean {
  const token = args.indexOf(BYPASS_QUEUE);
  if (token < 0) return queueGate(chain, name, args);
  // Removes the token, so that the member doesn't take it for an argument.
  args.length = token;
  return true;
}
