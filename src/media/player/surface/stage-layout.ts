/** Where everything stands on the full-window stage. */

/** Lengths in px, times in ms. */
export const STAGE_LAYOUT = {
  move: 450,
  /** The strip above the player */
  header: 44,
  /** The two rows of the controls bar */
  identity: 37,
  transport: 56,
  gap: 16,
  margin: 16,
  /** Of the window's width, for the player */
  share: 0.6,
  maxWidth: 1280,
  minBar: 416,
  maxBar: 640,
  /** Room for a video's own controls */
  providerControls: 80,
  /** Without a hand on it, the bar goes after this. */
  idle: 3000,
  settle: 250,
  settleLimit: 2000,
  visualRatio: 16 / 9,
  minVisual: 160,
} as const;
