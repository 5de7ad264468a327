// A small picture of each scene, for whoever goes through the plan of a film.
import type { Storyboard, StoryboardScene } from '#shared/motion/video/storyboard.ts';
import { type DirectorCommand, VIDEO_PROFILE_1080P, type VideoProfile } from '#shared/motion/video/timeline.ts';
import type { PreparedInput } from './prepare.ts';
import { type VideoSurface, viewportFor } from './surface.ts';

const WIDTH = 384;
const AT_REST_MS = 1200;

/** A source that can't be drawn has none. */
export async function sceneStills(
  surface: Pick<VideoSurface, 'load' | 'evaluate' | 'advance' | 'still'>,
  inputs: readonly Pick<PreparedInput, 'ref' | 'prepared'>[],
  { sources, scenes }: Pick<Storyboard, 'sources' | 'scenes'>,
  width = WIDTH,
  profile: VideoProfile = VIDEO_PROFILE_1080P,
): Promise<Record<string, string>> {
  const stills: Record<string, string> = {};
  for (const [sourceId, own] of Map.groupBy(scenes, (scene) => scene.sourceId)) {
    const input = inputs.find(({ ref }) => ref.id === sourceId);
    if (!input) continue;
    const kind = sources.find(({ id }) => id === sourceId)?.kind ?? input.ref.kind;
    const viewport = viewportFor(kind, profile);
    try {
      await surface.load(sourceId, input.prepared, { viewport, reducedMotion: true });
      if (kind !== 'deck' && kind !== 'image') await surface.evaluate('revealInPage');
      await surface.evaluate('installDirectorInPage', viewport);
      for (const scene of own) {
        await surface.evaluate('direct', showing(scene, 0));
        if (scene.visual.kind === 'slide') await surface.evaluate('finishSlide').catch(() => {});
        await surface.advance(AT_REST_MS);
        const picture = Buffer.from(await surface.still(width)).toString('base64');
        stills[scene.id] = `data:image/jpeg;base64,${picture}`;
      }
    } catch {
      // Its scenes are named by what they say.
    }
  }
  return stills;
}

/** What the director is told at the beginning of a scene. */
export function showing({ visual }: Pick<StoryboardScene, 'visual'>, ms: number): DirectorCommand {
  if (visual.kind === 'slide') return { cmd: 'deck-open', slide: visual.slide };
  return visual.kind === 'image' ? { cmd: 'image', ms } : { cmd: 'view', rect: visual.rect, ms };
}
