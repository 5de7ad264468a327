// The scene of each card.
import { BlocksScene } from './blocks-scene.tsx';
import { ResponsesScene } from './responses-scene.tsx';
import { SuggestScene } from './suggest-scene.tsx';

/**
 * The keys match the names in INTRO_FEATURES, with one scene for each.
 */
export const INTRO_SCENES = { suggest: SuggestScene, blocks: BlocksScene, responses: ResponsesScene };
