// The first plan of a film: every slide, picture and part of a page in the order of the sources, each with the words that
// it shows as a draft of what is said.
import type { SourceInventory } from '#shared/motion/video/inventory.ts';
import { SLIDES_VIDEO_VERSION, type Storyboard } from '#shared/motion/video/storyboard.ts';
import { unitsOf } from './units.ts';

export const NO_LIMIT = Number.POSITIVE_INFINITY;

export function planStoryboard(
  inventories: readonly SourceInventory[],
  brief: string,
  voice: Storyboard['voice'],
  mostScenes: number,
): Storyboard {
  const units = inventories.flatMap((inventory) => unitsOf(inventory, []));
  return {
    version: SLIDES_VIDEO_VERSION,
    title: inventories.find(({ title }) => title.trim())?.title.trim() ?? '',
    lang: inventories[0]?.lang || 'en',
    ...(brief ? { brief } : {}),
    sources: inventories.map(({ source }) => source),
    scenes: units.slice(0, mostScenes).map(({ sourceId, motion, visual, narration }, index) => ({
      id: `c${index + 1}`,
      sourceId,
      include: true,
      motion,
      visual,
      narration: narration ? { mode: 'draft', text: narration } : { mode: 'silent', text: '' },
    })),
    voice,
  };
}
