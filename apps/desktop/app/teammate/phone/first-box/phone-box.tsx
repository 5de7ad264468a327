// The end of a phone's first run: a box with its own photos, out of which comes whatever the person remembers of one.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { shellPlatform } from '../../../core/phone/share-and-touch.ts';
import { isRtlLocale } from '../../../core/words/locales.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { FirstBox } from '../../onboarding/box/screen/first-box.tsx';
import { briefly } from '../native/phone-log.ts';
import { shellPhotosBridge } from '../native/phone-shell.ts';
import { phonePhotos } from '../search/photos-access.ts';
import { phoneBox } from './phone-feed.ts';

export interface PhoneBoxProps {
  t: Translate;
  locale: string;
  onDone(): void;
  /** Stands there until the box does. */
  wait: ReactNode;
  /** Stands there where there is too little that may be shown. */
  otherwise: ReactNode;
}

const log = createLogger('first-box');
/** A box with fewer cards is no box. */
const FEWEST = 8;

export function PhoneBox({ t, locale, onDone, wait, otherwise }: PhoneBoxProps): ReactNode {
  const [isFull, setFull] = useState<boolean | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const { mine, words } = useMemo(() => {
    const photos = phonePhotos(shellPhotosBridge());
    return { mine: phoneBox({ photos, platform: shellPlatform() ?? 'ios', t, locale }), words: ofPhone(t) };
  }, [locale]);
  useEffect(() => {
    let isLeft = false;
    mine.understood.since(0).then(
      ({ cards }) => !isLeft && setFull(cards.filter((card) => !card.private).length >= FEWEST),
      (error) => {
        log.warn('[first-box] no photos to show', { message: briefly(error) });
        if (!isLeft) setFull(false);
      },
    );
    return () => {
      isLeft = true;
    };
  }, [mine]);
  if (isFull === null) return wait;
  if (!isFull) return otherwise;
  const rtl = isRtlLocale(locale);
  return (
    <FirstBox mine={mine} t={words} locale={locale} rtl={rtl} canAddDevices={false} onDone={() => onDone()} />
  );
}

/** What a phone calls otherwise than a computer. */
const OWN: ReadonlySet<string> = new Set([
  'after',
  'afterLong',
  'doneLine',
  'found.inside',
  'found.name',
  'line',
  'match.many',
  'match.more',
  'match.none',
  'match.noneYet',
  'match.one',
  'paused.battery',
  'paused.busy',
]);

function ofPhone(t: Translate): Translate {
  return (key, parameters) => {
    const name = key.replace(/^tmo\.box\./, '');
    return t(OWN.has(name) ? `teammatePhone.box.${name}` : key, parameters);
  };
}
