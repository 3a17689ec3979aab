/*
 * Returns a fixed text, alone or followed by the shared count.
 */
import { next } from "./counter.ts";

export const greet = (): string => "hello";
export const greetAndCount = (): string => `hello ${next()}`;
