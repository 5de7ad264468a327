// Builds the games: pairs to remember, quick questions, a belt of things to sort, and a path of steps.
import type { ElementBuildOptions } from '../builders/build-options.ts';
import type { GameSpec } from './game-spec.ts';
import { binsGame } from './games/bins.ts';
import { orderGame } from './games/order.ts';
import { pairsGame } from './games/pairs.ts';
import { quickfire } from './games/quickfire.ts';

export function buildGame(spec: GameSpec, options: ElementBuildOptions): string {
  switch (spec.type) {
    case 'pairs':
      return pairsGame(spec, options);
    case 'quickfire':
      return quickfire(spec, options);
    case 'bins':
      return binsGame(spec, options);
    case 'order':
      return orderGame(spec, options);
    default:
      throw new Error(`[played-blocks] unknown game type ${(spec as { type: string }).type}`);
  }
}
