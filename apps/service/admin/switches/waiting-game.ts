import { chanceOf } from '../history/chance-of.ts';

/** Half of the people are offered a game while they wait for a page. Each stays on their side. */
export function sideInWaitingGame(person: string): 'game' | 'control' {
  return chanceOf('waiting game', person) < 0.5 ? 'game' : 'control';
}
