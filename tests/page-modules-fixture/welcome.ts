/*
 * Joins both imported texts and the next count, so that replaced imports show.
 */
import { next } from "./counter.ts";
import { greet } from "./greeting.ts";
import { weather } from "./weather.ts";

export const welcome = (): string => `${greet()} ${weather()} ${next()}`;
