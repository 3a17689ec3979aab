/**
 * `q`, the library for chained calls on elements: `q(".row").addClass("new").delay(500).removeClass("new")`.
 *
 * `q` takes a selector, markup or nodes, and returns a chain of elements. Most members return the chain again. A chain
 * knows the type of its elements, from the tag name in the selector or markup, `q("input.name")`, or from the nodes.
 *
 * Insert texts from users, servers and pages with `plainText`, `attr` or `new Text()`, even translated ones. Members
 * that parse markup (`q`, `html`, `text`, `append` and others) accept only literals and the results of `markup`. The
 * type checker refuses any other string and says what to do instead (`markup.ts`).
 *
 * Each file here declares the members that it defines. Other subsystems add theirs in the same way:
 *
 *     declare module "../core/q/index.ts" {
 *       interface QChain<Entry> {
 *         shake(): this;
 *       }
 *       interface QStatic {
 *         uploadFile?(file: File): void;
 *       }
 *     }
 *     plugin("shake", function () {
 *       return this.addClass("shake").delay(1000).removeClass("shake");
 *     });
 *     q.uploadFile = (file) => send(file);
 */
import "./conditions.ts";
import "./content.ts";
import "./events.ts";
import "./forms.ts";
import "./placing.ts";
import "./traversal.ts";
import type { ChainState } from "./chain.ts";
import { q } from "./q.ts";
import * as statics from "./statics.ts";

/** The result of `q`: nodes or other values, with members that act on all of them */
export interface QChain<Entry = HTMLElement> extends ChainState {
  readonly [index: number]: Entry;
  /** Number of entries */
  readonly length: number;
}

type Statics = typeof statics;

/** The static members of `q` */
export interface QStatic extends Statics {}

Object.assign(q, statics);

export type { HookList } from "./functions.ts";
export { type Markup, markup, type Translated, trustedMarkup } from "./markup.ts";
export { alwaysQueued, plugin } from "./plugin.ts";
export { q };
