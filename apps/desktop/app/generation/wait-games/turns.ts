// Which game comes next, and how well each has been played on this device.
import { deviceStorage } from '../../core/host/device-storage.ts';
import { dial } from './dial.ts';
import { glide } from './glide.ts';
import { stack } from './stack.ts';
import type { Random, Round, WaitGame } from './wait-game.ts';

export const GAMES = [
  { name: 'stack', game: stack as unknown as WaitGame<Round> },
  { name: 'glide', game: glide as unknown as WaitGame<Round> },
  { name: 'dial', game: dial as unknown as WaitGame<Round> },
] as const;

/** Never the one to avoid. */
export function pickGame(avoid: number | null, random: Random = Math.random): number {
  const drawn = Math.floor(random() * GAMES.length);
  return drawn === avoid ? (drawn + 1) % GAMES.length : drawn;
}

export function readBest(name: string): number {
  try {
    const best = Number(deviceStorage()?.getItem(keyOf(name)));
    return Number.isFinite(best) ? best : 0;
  } catch {
    return 0;
  }
}

export function keepBest(name: string, score: number): void {
  try {
    deviceStorage()?.setItem(keyOf(name), String(score));
  } catch {
    // The next one may be kept.
  }
}

function keyOf(name: string): string {
  return `lx_wait_game_best_${name}`;
}
