// What each area of the teammate adds to its screen: a line here.
import { lazyNamed } from '../core/host/lazy-named.ts';
import { SummonLayer } from './summon/opening/summon-layer.tsx';
import type { W3Extension } from './thread/extensions/extension.ts';
import { registerExtension } from './thread/extensions/registry.ts';

const AREAS: [area: string, extension: W3Extension][] = [
  [
    'summon',
    {
      Layer: SummonLayer,
      slots: { header: lazyNamed(() => import('./summon/opening/slots.tsx'), 'SummonDoor') },
    },
  ],
];

/** Before the screen is first drawn. */
export function registerAreas(): void {
  for (const [area, extension] of AREAS) registerExtension(area, extension);
}
