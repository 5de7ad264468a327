// The first box over the demo's files, as richly as a device can draw it: it fills the window.
import { type ReactNode, useState } from 'react';
import { Button } from '../core/kit/controls/button.tsx';
import { isRtlLocale } from '../core/words/locales.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { withSampleBox } from '../teammate/demo/box/sample-box.ts';
import { mockMine } from '../teammate/demo/mine/mock-mine.ts';
import { makeWorld } from '../teammate/demo/world/make-world.ts';
import type { BoxMine } from '../teammate/onboarding/box/screen/feed.ts';
import { FirstBox } from '../teammate/onboarding/box/screen/first-box.tsx';
import type { BoxTier } from '../teammate/onboarding/box/stage/stage-parts.ts';
import { KitRow } from './kit-row.tsx';

/**
 * The first of each pair goes to FirstBox and serves as the button's key, the second is the
 * button's text.
 */
const TIERS: [tier: BoxTier, name: string][] = [
  ['full', 'a full box'],
  ['low', 'for a slow device'],
  ['flat', 'without depth'],
];

export function BoxPieces(): ReactNode {
  const { locale, t } = useTranslation();
  // Tier and data are set together by a click, and null closes the box. Keeping the data in state
  // gives FirstBox the same object on each render; calling demoBox while rendering would build a
  // new one each time.
  const [open, setOpen] = useState<{ tier: BoxTier; mine: BoxMine } | null>(null);
  return (
    <KitRow name="The first box">
      {TIERS.map(([tier, name]) => (
        <Button key={tier} look="outline" onClick={() => setOpen({ tier, mine: demoBox() })}>
          {name}
        </Button>
      ))}
      {open && (
        <FirstBox
          {...open}
          t={t}
          locale={locale}
          rtl={isRtlLocale(locale)}
          canAddDevices
          onDone={() => setOpen(null)}
        />
      )}
    </KitRow>
  );
}

/**
 * Both steps get the same world, so the sample box is added over the data made from it. The cast
 * is a promise to the compiler: nothing checks the shape at run time.
 */
function demoBox(): BoxMine {
  const world = makeWorld();
  return withSampleBox(mockMine(world), world) as BoxMine;
}
