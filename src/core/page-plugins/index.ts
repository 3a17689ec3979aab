/** The members that pages add to `q`: dialogs, bubbles, loaders, small effects, and fields that save themselves. */
import "./bar-loader.ts";
import "./effects.ts";
import "./info.ts";
import "../../server/requests/io.ts";
import "./prompt.ts";
import "./radio.ts";
import "../../bookmarks/stack-update.ts";

export type { Loader } from "./bar-loader.ts";
export type { Bubble, BubbleDefaults, BubbleOptions } from "./info.ts";
export type { PromptButton, PromptHandle, PromptOptions } from "./prompt.ts";
export type { RadioOptions } from "./radio.ts";
