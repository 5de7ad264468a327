// Shows people what they haven't used yet. The card and its scenes are fetched for the first tip.
import { type ReactNode, useRef } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { isPhone } from '../../core/kit/use-phone.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { QuietMomentProps } from '../moment-host.ts';
import { actionFor, perform, type TipServices } from './perform.ts';
import { leaveTip, shownTip } from './shown-tip.ts';
import { useDiscoveryTips } from './use-discovery-tips.ts';

/**
 * The import runs when the component is first rendered, and that is not before there is a tip.
 */
const TipLayer = lazyNamed(() => import('./tip-layer.tsx'), 'TipLayer');

export function TipsMoment({ facts, doors }: QuietMomentProps): ReactNode {
  const { t } = useTranslation();
  useDiscoveryTips({ facts, doors });
  const tip = useStore(shownTip);
  const services = useRef<TipServices>(null);
  // Renewed at each render, also while no tip is shown. `perform` runs only after the card has
  // gone, so it gets a function that reads this ref, not the doors and the file path from the time
  // of the press.
  services.current = { doors, t, filePath: facts.filePath };
  if (!tip) return null;
  const { def } = tip;
  const tryIt = (method: string): void =>
    leaveTip('try', method, () => perform(def, actionFor(def, isPhone()), () => services.current!));
  // The key gives another tip a fresh card, so that the replay count and the finished state of the
  // last one aren't carried over.
  return <TipLayer key={def.key} tip={tip} onTry={tryIt} />;
}
