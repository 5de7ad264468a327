// What a wait game is: a small thing that is played with one key or a tap, in an area of 320 by 200 units. Its rules are
// plain functions, so that they can be played without a screen.
import type { Brush } from './doodles.ts';

export const WIDTH = 320;
export const HEIGHT = 200;
/** The strip at the foot of the area. */
export const GROUND = 7;

export interface Round {
  score: number;
  isOver: boolean;
}

export type Random = () => number;

export interface WaitGame<R extends Round = Round> {
  begin(random: Random): R;
  press(round: R, random: Random): R;
  /** What has happened after so many seconds. They are few: a round that stood still doesn't catch up. */
  step(round: R, seconds: number, random: Random): R;
  /** `time` is the seconds since the area was opened; it stands still for those who want less motion. */
  draw(brush: Brush, round: R, time: number): void;
}
