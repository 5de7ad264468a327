// The stage's own words, beside those of the demos and of the app's screens.

export const STAGE_UI = {
  /** What Vyr says to a request. */
  reply: 'Here is your page.',
  leaderboard: 'Leaderboard',
  live: 'Live',
  newScore: 'New',
  /** The visitor, among the players. */
  player: 'You',
} as const;
