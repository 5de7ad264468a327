// Asks the service for the two switches, once for the whole window, and keeps the doors in step with its answers.
import { type ReactNode, useEffect } from 'react';
import { session } from '../core/session/session.ts';
import { useStore } from '../core/store.ts';
import { motionDoors } from './flags.ts';
import { useMotionFlag, useSlidesVideoFlagFor } from './use-flags.ts';

export function MotionSwitches(): ReactNode {
  const user = useStore(session, (now) => now.user);
  const slidesVideo = useSlidesVideoFlagFor(user?.id);
  const { on: explainers, known: areKnown } = useMotionFlag(user?.id, user?.isGuest === true);
  useEffect(() => motionDoors.set({ slidesVideo, explainers, areKnown }), [slidesVideo, explainers, areKnown]);
  return null;
}
