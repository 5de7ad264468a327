// For whoever has nobody to ask yet: a press, and there is a team to play with. Its frame comes with the press.
import { Drama } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { demoOriginOf, isDemoHost, isDesktopAppPage } from '#shared/shell/local-hosts.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { createStore, useStore } from '../../../core/store.ts';
import '../../summon/panel/entries.css';
import type { LayerProps, SlotProps } from '../../thread/extensions/extension.ts';

const DemoFrame = lazyNamed(() => import('./demo-frame.tsx'), 'DemoFrame');

/** The address that is shown over the screen. */
const demoShown = createStore<string | null>(null);
const close = (): void => demoShown.set(null);

export function DemoLayer({ over }: LayerProps): ReactNode {
  const address = useStore(demoShown);
  useEffect(() => close, []);
  return address && <DemoFrame address={address} close={close} over={over} />;
}

export function DemoDoor({ env: { t, tm, locale } }: SlotProps): ReactNode {
  const { people, me, phase } = tm.state;
  const isAlone = people.every(({ isMe, userId }) => isMe || userId === me?.userId);
  const origin = isDemoHost(location.hostname) ? null : demoOriginOf(location.origin);
  if (!origin || !isAlone || phase !== 'ready') return null;
  const open = (): void => {
    const address = `${origin}/?lang=${encodeURIComponent(locale)}`;
    // In a browser the frame would be of another site, and could keep nothing.
    if (isDesktopAppPage(location)) demoShown.set(address);
    else window.open(address, '_blank', 'noopener');
  };
  return (
    <button type="button" className="sm-entry" data-testid="demo-door" onClick={open}>
      <Drama size={16} aria-hidden="true" />
      <span>{t('teammate.demo.try')}</span>
    </button>
  );
}
