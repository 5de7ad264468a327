// Builds the played blocks: cards to turn, a timeline, and exercises in joining, ordering and sorting.
import type { ElementBuildOptions } from '../builders/build-options.ts';
import type { BlockSpec } from './block-spec.ts';
import { flashcards } from './blocks/flashcards.ts';
import { matching } from './blocks/matching.ts';
import { ordering } from './blocks/ordering.ts';
import { sorting } from './blocks/sorting.ts';
import { timeline } from './blocks/timeline.ts';

/**
 * Each case narrows `spec` to the one kind its builder takes, so a new block type needs its own
 * case here.
 */
export function buildBlock(spec: BlockSpec, options: ElementBuildOptions): string {
  switch (spec.type) {
    case 'flashcards':
      return flashcards(spec, options);
    case 'timeline':
      return timeline(spec, options);
    case 'matching':
      return matching(spec, options);
    case 'ordering':
      return ordering(spec, options);
    case 'sorting':
      return sorting(spec, options);
    // Types are gone at run time, so a spec with another `type` can still arrive. It ends in an
    // error that names the type, instead of `undefined` being passed on as markup.
    default:
      throw new Error(`[played-blocks] unknown block type ${(spec as { type: string }).type}`);
  }
}
