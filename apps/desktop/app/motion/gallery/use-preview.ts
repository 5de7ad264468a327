// Plays one sound of the gallery at a time. Nothing is loaded before it is played.
import { useEffect, useMemo, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import type { Preview } from './tiles.tsx';

const log = createLogger('media-gallery');

export function usePreview(): Preview {
  const [playing, setPlaying] = useState<string | null>(null);
  const now = useRef<string | null>(null);
  const audio = useMemo(() => Object.assign(new Audio(), { preload: 'none' }), []);
  useEffect(() => {
    const stopped = () => {
      // The end of the sound before is told when the next one has begun.
      if (!audio.paused && !audio.ended && !audio.error) return;
      now.current = null;
      setPlaying(null);
    };
    for (const event of ['ended', 'error', 'pause']) audio.addEventListener(event, stopped);
    return () => {
      for (const event of ['ended', 'error', 'pause']) audio.removeEventListener(event, stopped);
      now.current = null;
      audio.pause();
      audio.removeAttribute('src');
    };
  }, [audio]);
  return {
    playing,
    toggle(url) {
      if (now.current === url) return audio.pause();
      audio.pause();
      now.current = url;
      audio.src = apiResourceUrl(url);
      audio.play().then(
        () => now.current === url && setPlaying(url),
        (error) => {
          if (now.current !== url) return;
          log.warn('[audio-preview] play failed', (error as Error).name);
          now.current = null;
          setPlaying(null);
        },
      );
    },
  };
}
