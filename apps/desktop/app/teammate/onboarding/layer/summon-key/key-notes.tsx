// A word about the key that shows the search from anywhere: once, when the system has to allow it, and whenever somebody else has
// taken it. Only a computer's own program has such a key.
import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useStore } from '../../../../core/store.ts';
import { OPEN_EVENT } from '../../../../core/window-events.ts';
import { capsText, shortcutCaps } from '../../../settings/shortcuts/shortcut-caps.ts';
import { ShortcutChoices } from '../../../settings/shortcuts/shortcut-choices.tsx';
import { useSummonKey } from '../../../settings/shortcuts/summon-key.ts';
import { useSummonShortcut } from '../../../summon/opening/use-in-window-summon.ts';
import './key-notes.css';
import { remember, remembered } from '../remembered.ts';
import type { SeamEnv } from '../seam-env.ts';
import { shouldOfferKeyTip } from './key-tip.ts';
import { readShortcutClash, type ShortcutClash } from './shortcut-clash.ts';
import { visibleTarget } from './visible-target.ts';

/**
 * A clash goes before the tip, and shows even if the tip was already dealt with. The hooks run
 * above the first return, so searches are counted and clashes heard while nothing is shown, as is
 * the case until both v and memory are there.
 */
export function KeyNotes({ env }: { env: SeamEnv }): ReactNode {
  const { t } = env;
  const mac = isAppleSystem(navigator);
  const memory = useStore(remembered);
  const { v, pick, turnOn } = useSummonKey();
  const [clash, setClash] = useClash();
  useCountedSearches();
  if (!v || !memory) return null;
  if (clash) {
    const taken = capsText(shortcutCaps(clash.accel, mac), mac);
    return (
      <Note title={t(`tmo.key.taken.${clash.by}`, { key: taken })}>
        <ShortcutChoices
          free={clash.free}
          mac={mac}
          useLabel={(caps) => t('tmo.key.use', { key: caps })}
          onPick={async (shortcut) => {
            // If pick rejects, the next line is not reached and the note stays.
            await pick(shortcut);
            setClash(null);
          }}
        />
        <Button onClick={() => setClash(null)}>{t('tmo.later')}</Button>
      </Note>
    );
  }
  const { keyOn, keyState } = v;
  // Memory is spread first, so live values win over stored ones of the same name. Five counted
  // searches are enough, or a later calendar day: first use at 23:50 and a render at 00:10
  // qualify.
  if (!shouldOfferKeyTip({ ...memory, mac, keyOn, keyState, declinedElsewhere: false }, Date.now()))
    return null;
  const done = () => remember((before) => ({ ...before, keyTipDone: true }));
  return (
    <Note title={t('tmo.key.tip')} line={t('tmo.key.tipLine')}>
      <Button
        look="primary"
        onClick={() => {
          // Marked first, so the tip counts as dealt with however turnOn ends.
          done();
          void turnOn();
        }}
      >
        {t('tmo.key.turnOn')}
      </Button>
      <Button onClick={done}>{t('tmo.key.no')}</Button>
    </Note>
  );
}

/**
 * The place is looked up once, on mount. Setting it in a layout effect makes React render again
 * before the browser paints; with no target in sight the note stays undrawn.
 */
function Note({ title, line, children }: { title: string; line?: string; children: ReactNode }): ReactNode {
  const [place, setPlace] = useState<HTMLElement | null>(null);
  // It stands above the door that leads to the same.
  useLayoutEffect(() => setPlace(visibleTarget()?.parentElement ?? null), []);
  if (!place) return null;
  return createPortal(
    <section className="tmo-key-note" aria-label={title}>
      <strong>{title}</strong>
      {line && <p>{line}</p>}
      <div>{children}</div>
    </section>,
    place,
  );
}

function useClash(): [ShortcutClash | null, (clash: ShortcutClash | null) => void] {
  const [clash, setClash] = useState<ShortcutClash | null>(null);
  useEffect(() => {
    return window.lxTeammateSummon?.onEvent?.((event) => {
      // Object() lets a null event be read without throwing. A key-clash report that
      // readShortcutClash rejects sets null, which also takes down a clash already shown.
      if (Object(event).type === 'key-clash') setClash(readShortcutClash(event));
    });
  }, []);
  return [clash, setClash];
}

/** Whoever has searched a few times knows what the key is for. */
function useCountedSearches(): void {
  const count = () => remember((before) => ({ ...before, searches: (before.searches ?? 0) + 1 }));
  useSummonShortcut(count);
  // Without a dependency list the listener is swapped after each render, and each cleanup removes
  // the same count that was added.
  useEffect(() => {
    window.addEventListener(OPEN_EVENT, count);
    return () => window.removeEventListener(OPEN_EVENT, count);
  });
}
