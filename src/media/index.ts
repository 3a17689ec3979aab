/**
 * Media playback. `embeds/` has its own `index.ts`.
 *
 * - `embeds/`: the providers, the user's consent, and creating players
 * - `row/`: the player in a link's details
 * - `player/`: `state/` (what the account is playing), `queue/` (what comes next), `surface/` (the position on the
 *   page), `controls/` (the buttons) and `session/` (one for each row; the one that plays is in the foreground)
 * - `visualizers/`: animations for the current sound
 * - `empty-player/`: the small player while nothing is playing
 *
 * With `--hidden-players`, the desktop application runs every player in a hidden window, whose page is `widget-page/`,
 * and rows show its picture (`embeds/hosted/`).
 */
export { endPlayers, isPlayerInUse, onPlayerUse } from "./embeds/index.ts";
export { followPlayback, mediaSettings, startMedia } from "./feature.ts";
