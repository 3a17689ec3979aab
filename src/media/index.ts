/**
 * Media that play where they were saved. `embeds/`: who plays what, whose players people have allowed, the place in which one is built;
 * `row/`: the row in a link's details; `visualizers/`: drawings of what is heard; `player/`: `state/` (what the account plays), `queue/`
 * (what comes next), `surface/` (where the player stands), `controls/` (its buttons) and `session/` (one for each row; the one that plays
 * leads the others). `embeds/` has its own door.
 *
 * Started with `--hidden-players`, the desktop application runs each player in a hidden window, whose page is `widget-page/`, and rows
 * show its picture (`embeds/hosted/`). `empty-player/` is the small player before anything plays.
 */
export { endPlayers, isPlayerInUse, onPlayerUse } from "./embeds/index.ts";
export { followPlayback, mediaSettings, startMedia } from "./feature.ts";
