// An explainer while it is made: what there is of it plays large, scene by scene, and a still of each scene stands below.
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import type { LiveDto } from '#shared/motion/explainer/live-reading.ts';
import { liveView } from '#shared/motion/explainer/live-view.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { holdHeavyView, LIVE_VIDEO_VIEW } from '../../create/runs/heavy-view.ts';
import { Tile, useThumbScale } from './scene-tile.tsx';
import { useSceneShow } from './use-scene-show.ts';

/**
 * Shows a video that is still being made, from one LiveDto. liveView turns the dto into tiles and
 * a text for the stage, while useSceneShow gets the stage's element and answers with the id of the
 * shown scene and a still per scene. React draws the list of tiles; an effect then puts the stills
 * into it by hand. Until a scene is shown, the stage holds a drawing and a line of text instead.
 */
interface LiveBuildProps {
  dto: LiveDto;
  done: boolean;
}

/**
 * Multiplied by a tile's place in the list, so the third tile gets a delay of 120 ms.
 */
const ENTRANCE_MS = 60;

const LENGTH_KEY = new Map([
  ['brief', 'motion.lengthBrief'],
  ['short', 'motion.lengthShort'],
  ['standard', 'motion.lengthStandard'],
  ['long', 'motion.lengthLong'],
  ['extended', 'motion.lengthExtended'],
  ['full', 'motion.lengthFull'],
]);
const VOICE_KEY = new Map([
  ['warm-female', 'motion.voiceFemale'],
  ['warm-male', 'motion.voiceMale'],
]);

const PEN = 'M4 20l4-1L20 7l-3-3L5 16z';
const CUBE = 'M12 3l8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9';

export function VideoLiveBuild({ dto, done }: LiveBuildProps): ReactNode {
  const { t } = useTranslation();
  const { brief, kit3d } = dto;
  // Memoised so that tiles stays the same array until dto changes; otherwise the effect below
  // would run after each render.
  const { tiles, title, next } = useMemo(() => liveView(dto), [dto]);
  const list = useRef<HTMLOListElement>(null);
  const stage = useRef<HTMLDivElement>(null);
  const { shownId, stills } = useSceneShow(dto, stage);
  useThumbScale(list);
  useEffect(() => holdHeavyView(LIVE_VIDEO_VIEW), []);
  useEffect(() => {
    // Thumbs and tiles are matched by position alone, so each Tile must render exactly one
    // .gvs-thumb, in list order.
    for (const [at, thumb] of [...(list.current?.querySelectorAll('.gvs-thumb') ?? [])].entries()) {
      const still = tiles[at] && stills.get(tiles[at].id);
      // A still already in its place is left alone, as putting it in again would detach and
      // reattach the node.
      if (still && still.parentNode !== thumb) thumb.replaceChildren(still);
    }
  }, [tiles, stills]);
  // An unknown or missing length, or a video without narration, gives undefined here, which
  // flatMap drops below.
  const facts = [LENGTH_KEY.get(brief?.length ?? ''), VOICE_KEY.get(brief?.narrated ? brief.voice : '')];
  return (
    <div className="gvb">
      <div className="gvb-stage" data-plays={shownId !== null || undefined}>
        <div ref={stage} className="gvb-player" aria-hidden="true" />
        {shownId === null && (
          <>
            <svg viewBox="0 0 24 24" fill="none" stroke="currentColor" aria-hidden="true">
              <path d={kit3d ? CUBE : PEN} pathLength={1} />
            </svg>
            <p dir="auto">{next ?? title}</p>
          </>
        )}
      </div>
      <p className="gvb-brief">{facts.flatMap((key) => (key ? t(key) : [])).join(' · ')}</p>
      <ol ref={list} className="gvb-scenes" aria-label={t('genStream.video.live.scenes')}>
        {tiles.map((tile, at) => (
          <Tile
            key={tile.id}
            tile={tile}
            delayMs={ENTRANCE_MS * at}
            done={done}
            narrated={brief?.narrated ?? false}
            isShown={tile.id === shownId}
          />
        ))}
      </ol>
    </div>
  );
}
