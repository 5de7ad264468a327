// A video while it is made: the scene that was finished last plays large, and all scenes stand below it.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { holdHeavyView, LIVE_VIDEO_VIEW } from '../../create/runs/heavy-view.ts';
import { type LiveTile, Tile, useThumbScale } from './scene-tile.tsx';

export interface LiveBuild {
  title: string | null;
  tiles: readonly LiveTile[];
  brief: { length: string; voice: string; narrated: boolean } | null;
  /** Its scenes are built as models. */
  kit3d: boolean;
}

/** What can play scenes draws them into the live build. */
export interface ScenePlayer {
  show(sceneId: string, stage: HTMLElement): void;
  still(sceneId: string): Element | null;
}

interface LiveBuildProps {
  build: LiveBuild;
  done: boolean;
  player?: ScenePlayer;
}

/** The shortest time that a scene is shown; one with a model needs longer to be seen. */
const MIN_SHOT_MS = 2400;
const MIN_MODEL_SHOT_MS = 7000;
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

export function VideoLiveBuild({ build, done, player }: LiveBuildProps): ReactNode {
  const { t } = useTranslation();
  const { tiles, brief, kit3d } = build;
  const list = useRef<HTMLOListElement>(null);
  const stage = useRef<HTMLDivElement>(null);
  const shot = useShot(tiles, kit3d ? MIN_MODEL_SHOT_MS : MIN_SHOT_MS);
  useThumbScale(list);
  useEffect(() => holdHeavyView(LIVE_VIDEO_VIEW), []);
  useEffect(() => {
    if (shot && stage.current) player?.show(shot, stage.current);
  }, [shot, player]);
  useEffect(() => {
    for (const [at, thumb] of [...(list.current?.querySelectorAll('.gvs-thumb') ?? [])].entries()) {
      const still = tiles[at] && player?.still(tiles[at].id);
      if (still) thumb.replaceChildren(still);
    }
  }, [tiles, player]);
  const scene = tiles.find(({ id }) => id === shot);
  const facts = [LENGTH_KEY.get(brief?.length ?? ''), VOICE_KEY.get(brief?.narrated ? brief.voice : '')];
  return (
    <div className="gvb">
      <div ref={stage} className="gvb-stage">
        <svg viewBox="0 0 24 24" fill="none" stroke="currentColor" aria-hidden="true">
          <path d={kit3d ? CUBE : PEN} pathLength={1} />
        </svg>
        <p dir="auto">{scene?.title ?? build.title}</p>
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
          />
        ))}
      </ol>
    </div>
  );
}

/** The scene on the stage: the next one that is ready, each for its time. */
function useShot(tiles: readonly LiveTile[], shortestMs: number): string | null {
  const ready = tiles.filter(({ state }) => state === 'ready' || state === 'written');
  const [shot, setShot] = useState<string | null>(null);
  const latest = useRef(ready);
  latest.current = ready;
  const hasAny = ready.length > 0;
  useEffect(() => {
    if (!hasAny) return;
    const next = () =>
      setShot((now) => {
        const at = latest.current.findIndex(({ id }) => id === now);
        return latest.current[(at + 1) % latest.current.length]?.id ?? null;
      });
    next();
    const timer = setInterval(next, shortestMs);
    return () => clearInterval(timer);
  }, [hasAny, shortestMs]);
  return shot;
}
