// What each area of the teammate adds to its screen: a line here.
import { lazyNamed } from '../core/host/lazy-named.ts';
import { registerExtension } from './thread/extensions/registry.ts';

/** Before the screen is first drawn. */
export function registerAreas(): void {
  registerExtension('summon', {
    Layer: lazyNamed(() => import('./summon/opening/in-window-summon.tsx'), 'InWindowSummon'),
  });
}
