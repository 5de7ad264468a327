// One scene of a video that is being made: a still of it, and how far its picture and its voice are.
import { type ReactNode, type RefObject, useEffect, useLayoutEffect } from 'react';
import { clockOf } from '#shared/motion/audio/audio-figure.ts';
import type { LiveTile } from '#shared/motion/explainer/live-view.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { setStillScale } from '../../motion/player/scene-frames.ts';

interface TileProps {
  tile: LiveTile;
  delayMs: number;
  /** The whole video is. */
  done: boolean;
  narrated: boolean;
  /** It is the one that plays. */
  isShown?: boolean;
}

export function Tile({ tile, delayMs, done, narrated, isShown }: TileProps): ReactNode {
  const { t } = useTranslation();
  const { n, title, voiced } = tile;
  const state = done && tile.state === 'drawing' ? 'written' : tile.state;
  const label =
    voiced === null
      ? t('genStream.video.live.scene', { n })
      : t('genStream.video.live.sceneVoiced', { n, time: clockOf(voiced) });
  return (
    <li
      className="gvs"
      data-state={state}
      data-shown={isShown || undefined}
      aria-label={title ? `${label} — ${title}` : label}
      style={{ animationDelay: `${delayMs}ms` }}
    >
      <div className="gvs-thumb" />
      {(state === 'drawing' || state === 'building') && <span className="gvs-sweep" />}
      <span className="gvs-number">{n}</span>
      {narrated && (
        <span className="gvs-voice" data-full={voiced !== null || undefined}>
          <span />
        </span>
      )}
    </li>
  );
}

const STILL_WIDTH = 1600;
const USUAL_THUMB = 96;

/** Stills are drawn at their full size: the list says how much smaller its thumbnails are. */
export function useThumbScale(list: RefObject<HTMLElement | null>): void {
  const measure = (): void => {
    const width = list.current?.querySelector<HTMLElement>('.gvs-thumb')?.offsetWidth || USUAL_THUMB;
    if (list.current) setStillScale(list.current, width / STILL_WIDTH);
  };
  useLayoutEffect(measure);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it measures the list that is there.
  useEffect(() => {
    if (!list.current || typeof ResizeObserver === 'undefined') return;
    const observer = new ResizeObserver(measure);
    observer.observe(list.current);
    return () => observer.disconnect();
  }, [list]);
}
