// What a scene has to know of the window that it plays in.
import { useSyncExternalStore } from 'react';
import { useMedia } from '../../core/kit/media-query.ts';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';

export const usePrefersReducedMotion = useReducedMotion;

const SHEET = '(max-width: 640px)';

/** The window is as narrow as a phone's: dialogs rise as sheets there. */
export function usePhoneSheet(): boolean {
  return useMedia(SHEET);
}

export function usePageVisible(): boolean {
  return useSyncExternalStore(followVisibility, isVisible, () => true);
}

function isVisible(): boolean {
  return document.visibilityState !== 'hidden';
}

function followVisibility(hear: () => void): () => void {
  document.addEventListener('visibilitychange', hear);
  return () => document.removeEventListener('visibilitychange', hear);
}
