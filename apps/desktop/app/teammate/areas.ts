// What each area of the teammate adds to its screen: a line here.
import { lazyNamed } from '../core/host/lazy-named.ts';
import type { W3Extension } from './thread/extensions/extension.ts';
import { registerExtension } from './thread/extensions/registry.ts';

const AREAS: [area: string, extension: W3Extension][] = [
  [
    'summon',
    {
      Layer: lazyNamed(() => import('./summon/opening/in-window-summon.tsx'), 'SummonLayer'),
      slots: { header: lazyNamed(() => import('./summon/opening/slots.tsx'), 'SummonDoor') },
    },
  ],
];

/** Before the screen is first drawn. */
export function registerAreas(): void {
  for (const [area, extension] of AREAS) registerExtension(area, extension);
}
