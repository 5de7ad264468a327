// Tells whoever decides that their computer had it at once: nobody had to look.
import type { ReactNode } from 'react';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { toBcp47 } from '../../../../core/words/locales.ts';
import { foundSeconds } from '../../view-model/found-seconds.ts';
import type { DockProps } from './dock-props.ts';

interface FoundInProps extends Pick<DockProps, 'r' | 'env'> {
  offer: OfferPlaintext;
}

/** Nothing where it took long, or nobody knows. */
export function FoundIn({ r, env: { t }, offer }: FoundInProps): ReactNode {
  const seconds = foundSeconds(offer, r);
  if (seconds === null) return null;
  return (
    <p className="tt-found" data-testid="teammate-found-in">
      {t('teammate.thread.foundIn', { time: (locale: string) => secondsWords(seconds, locale) })}
    </p>
  );
}

/** "0.4 seconds", "12 seconds". */
function secondsWords(seconds: number, locale: string): string {
  const maximumFractionDigits = seconds < 10 ? 1 : 0;
  return new Intl.NumberFormat(toBcp47(locale), {
    style: 'unit',
    unit: 'second',
    unitDisplay: 'long',
    maximumFractionDigits,
  }).format(seconds);
}
