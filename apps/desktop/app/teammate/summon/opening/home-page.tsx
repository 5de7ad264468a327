// The search as a page of the teammate's screen, in place of the open thread. Its entry stands below the list of threads.
import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { createStore, useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { sayWithoutAsking } from '../../rules/said/say-without-asking.ts';
import { openAskInThread } from '../../thread/screen/open-ask.ts';
import { HomeEntry } from '../panel/entries.tsx';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { homeFiles } from './home-files.ts';
import './home-page.css';

/** Whether it is open. */
export const homePage = createStore(false);
const close = () => homePage.set(false);

export interface HomePageProps {
  host: TeammateHost;
  onInvite?: (() => void) | undefined;
}

/**
 * Shares only the store with HomePage, so the two can stand in different places of the tree.
 */
export function HomeDoor(): ReactNode {
  return <HomeEntry current={useStore(homePage)} onOpen={() => homePage.set(true)} />;
}

export function HomePage({ host, onInvite }: HomePageProps): ReactNode {
  const { t } = useTranslation();
  const open = useStore(homePage);
  // Whoever presses a thread wants to see it.
  useEffect(() => {
    if (!open) return;
    const press = ({ target }: MouseEvent): void => {
      // A press on an icon or text inside a button counts as that button. Buttons with `sm-entry`
      // leave the page as it is.
      const button = target instanceof Element ? target.closest('.tt-side button') : null;
      if (button && !button.classList.contains('sm-entry')) close();
    };
    // The capture phase hears the click before the button's own handlers, even if one of them
    // stops it from bubbling. Removal needs the same `true`, or the listener would stay.
    document.addEventListener('click', press, true);
    return () => document.removeEventListener('click', press, true);
  }, [open]);
  // The store outlives this component. Its cleanup is `close` itself, so a page left open doesn't
  // stand open at the next mount.
  useEffect(() => close, []);
  // Handed over as a function, so the bridge is looked up once, at the first render.
  const [files] = useState(homeFiles);
  // Stands below all the hooks, whose order must be the same whether the page is open or not.
  if (!open) return null;
  return (
    <section className="sm-page" aria-label={t('teammate.w3.summon.home.entry')}>
      <IconButton label={t('teammate.w3.summon.home.back')} onClick={close}>
        <ArrowLeft size={18} />
      </IconButton>
      <SummonPanel
        host={host}
        open
        home
        share={files?.share}
        onClose={close}
        onOpenAsk={(askId) => {
          close();
          openAskInThread(askId);
        }}
        onWithoutAsking={sayWithoutAsking}
        onInvite={onInvite}
      />
    </section>
  );
}
