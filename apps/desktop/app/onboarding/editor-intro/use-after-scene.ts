// What follows once a card's scene has been played, unless another card has come by then.
import { useEffect, useEffectEvent, useState } from 'react';
import { INTRO_AUTOPLAY_GAP_MS } from './cards-at.ts';

/** Answers what is to be called at the end of the scene. */
export function useAfterScene(card: number, run: () => void): () => void {
  const [played, setPlayed] = useState<number | null>(null);
  const follow = useEffectEvent(run);
  useEffect(() => {
    if (played !== card) return;
    const timer = setTimeout(follow, INTRO_AUTOPLAY_GAP_MS);
    return () => clearTimeout(timer);
  }, [played, card]);
  return () => setPlayed(card);
}
