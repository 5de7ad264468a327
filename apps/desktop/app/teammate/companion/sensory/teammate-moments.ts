// The sounds and taps that the thread screen lets be heard.
import type { TeammateMoments } from '../../thread/extensions/extension.ts';
import { onceAmongWindows } from '../once.ts';
import { momentsOf } from './moments.ts';
import { sensory } from './sensory.ts';

export function initSensory(): void {
  sensory();
}

export const teammateMoments: TeammateMoments = {
  init: initSensory,
  ...momentsOf((moment, about) => {
    const play = (): void => void sensory().play(moment);
    // Nothing is heard of a window that nobody sees: another one may be seen.
    if (document.visibilityState === 'hidden') play();
    else void onceAmongWindows(`${moment}:${about}`, play);
  }),
};
