// While the person works in another program, the system tells them who asks and what has come.
import { useEffect, useRef } from 'react';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { onceAmongWindows } from '../once.ts';
import { invokeHere, useMenubarPrefs } from './menubar-prefs.ts';
import type { CompanionTitle } from './view.ts';
import { retainWebCompanion } from './web-companion.ts';

const TOLD: ReadonlySet<CompanionTitle['kind']> = new Set(['asking', 'asking-many', 'from']);

/** Whichever window is in front says so within that time. */
const IN_FRONT_MS = 300;

/** `words` are shown, and a press on them comes back to the window and calls `onOpen`. */
export function useDesktopNotices(
  host: TeammateHost,
  { words, onOpen }: { words(title: CompanionTitle): string; onOpen(): void },
): void {
  const { p } = useMenubarPrefs(invokeHere());
  const isOn = p?.notify === true;
  const latest = useRef({ words, onOpen });
  latest.current = { words, onOpen };
  useEffect(() => {
    if (!isOn) return;
    const { companion, release } = retainWebCompanion(host);
    let told: CompanionTitle | null = companion.view().title;
    const off = companion.subscribe(({ title }) => {
      if (title === told) return;
      told = title;
      if (title && TOLD.has(title.kind)) void tell(latest.current.words(title), () => latest.current.onOpen());
    });
    return () => {
      off();
      release();
    };
  }, [host, isOn]);
}

async function tell(text: string, onOpen: () => void): Promise<void> {
  const isInFront = document.hasFocus();
  if (!isInFront) await new Promise((go) => setTimeout(go, IN_FRONT_MS));
  await onceAmongWindows(`notice:${text}`, () => {
    if (isInFront || Notification.permission !== 'granted') return;
    const notice = new Notification(text, { icon: '/app-icon.png', tag: 'lx-teammate' });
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
