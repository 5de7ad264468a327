// While the person works in another program, the system tells them who asks and what has come.
import { useEffect, useRef } from 'react';
import { pause } from '../../../core/pause.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { openAskInThread } from '../../thread/screen/open-ask.ts';
import { onceAmongWindows } from '../once.ts';
import { invokeHere, useMenubarPrefs } from './menubar-prefs.ts';
import { openNeeds } from './open-what-waits.ts';
import { companionSeconds, companionTitleKey } from './titles.ts';
import type { CompanionTitle } from './view.ts';
import { retainWebCompanion } from './web-companion.ts';

const TOLD: ReadonlySet<CompanionTitle['kind']> = new Set(['asking', 'asking-many', 'from']);

/** Whichever window is in front says so within that time. */
const IN_FRONT_MS = 300;

/** A press on one comes back to the window, and opens what it is about. */
export function DesktopNotices({ host }: { host: TeammateHost }): null {
  const { t, locale } = useTranslation();
  const { p } = useMenubarPrefs(invokeHere());
  const isOn = p?.notify === true;
  const words = useRef((_: CompanionTitle): string => '');
  words.current = (title) => {
    const { key, params } = companionTitleKey(title, companionSeconds(locale));
    return t(`teammate.w3.menubar.live.${key}`, params);
  };
  useEffect(() => {
    if (!isOn) return;
    const { companion, answered, release } = retainWebCompanion(host);
    let told: CompanionTitle | null = companion.view().title;
    const off = companion.subscribe(({ title }) => {
      if (title === told) return;
      const isNews = saysMore(title, told);
      told = title;
      if (!title || !TOLD.has(title.kind)) return;
      const come = title.kind === 'from' ? answered() : null;
      const open = (): void => (come ? openAskInThread(come) : void openNeeds(host));
      void tell(words.current(title), isNews, open);
    });
    return () => {
      off();
      release();
    };
  }, [host, isOn]);
  return null;
}

/** Several may ask within a moment. Who it is becomes known a little later: that is no news. */
function saysMore(now: CompanionTitle | null, before: CompanionTitle | null): boolean {
  if (now?.kind === 'asking-many' && before?.kind === 'asking-many') return now.count > before.count;
  if (now?.kind === 'from' && before?.kind === 'from') return before.who !== null && now.who !== before.who;
  return now?.kind !== before?.kind;
}

/** It takes the place of the one before. Unless that is news, the system neither shows it on top nor sounds. */
async function tell(text: string, isNews: boolean, onOpen: () => void): Promise<void> {
  const isInFront = document.hasFocus();
  if (!isInFront) await pause(IN_FRONT_MS);
  await onceAmongWindows(`notice:${text}`, () => {
    if (isInFront || Notification.permission !== 'granted') return;
    const options = { icon: '/app-icon.png', tag: 'lx-teammate', renotify: isNews };
    const notice = new Notification(text, options);
    notice.onclick = () => {
      window.focus();
      notice.close();
      onOpen();
    };
  });
}

/** For a press of the person: false when the system or the browser won't show any. */
export async function mayNotify(): Promise<boolean> {
  if (typeof Notification === 'undefined') return false;
  return Notification.permission === 'granted' || (await Notification.requestPermission()) === 'granted';
}
