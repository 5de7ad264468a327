// The first scene of a video that was watched while it was made. Pressing it plays the video, as the button below does.
import { Play } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { LiveDto } from '#shared/motion/explainer/live-reading.ts';
import { loadMotionRuntime } from '../../motion/player/load-runtime.ts';
import { drawSceneFrames } from '../../motion/player/scene-frames.ts';
import { useThumbScale } from './scene-tile.tsx';

export function ResultStill({ dto, onPlay }: { dto: LiveDto; onPlay(): void }): ReactNode {
  const box = useRef<HTMLButtonElement>(null);
  const place = useRef<HTMLSpanElement>(null);
  const [isDrawn, setDrawn] = useState(false);
  useThumbScale(box);
  useEffect(() => {
    let isWanted = true;
    loadMotionRuntime()
      .then((runtime) => drawSceneFrames(runtime, dto, { max: 1 }))
      .then(([first]) => {
        if (!isWanted || !first) return;
        place.current?.replaceChildren(first.node);
        setDrawn(true);
      })
      // The buttons below say the same.
      .catch(() => {});
    return () => {
      isWanted = false;
    };
  }, [dto]);
  return (
    <button
      ref={box}
      type="button"
      className="gvr-still"
      hidden={!isDrawn}
      aria-hidden="true"
      tabIndex={-1}
      onClick={onPlay}
    >
      <span ref={place} className="gvs-thumb" />
      <Play size={28} aria-hidden="true" />
    </button>
  );
}
