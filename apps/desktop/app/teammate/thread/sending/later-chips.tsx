// A file can go later: tonight, tomorrow, or next Monday.
import type { ReactNode } from 'react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { laterChoices } from '../../model/stores/later-choices.ts';
import { laterWhen } from './later-when.ts';
import './sending.css';

/**
 * The chips keep nothing themselves: what is picked goes to `onPick` as a point in time, not as
 * words.
 */
export interface LaterChipsProps {
  t: Translate;
  /** After its end, nothing can go. */
  ask: Pick<ReceivedAsk, 'expiresAt'>;
  disabled: boolean;
  /** In milliseconds. */
  onPick(at: number): void;
}

export function LaterChips({ t, ask: { expiresAt }, disabled, onPick }: LaterChipsProps): ReactNode {
  // One moment for the choices and for their words, so that a midnight passing in between can't
  // make a chip say "today" for what was chosen as tomorrow.
  const now = Date.now();
  const choices = laterChoices(new Date(now), Date.parse(expiresAt));
  // Without a choice the whole group goes, as its label would otherwise introduce nothing.
  if (!choices.length) return null;
  return (
    <div className="ts-later" role="group" aria-label={t('teammate.later.label')}>
      <span>{t('teammate.later.or')}</span>
      {choices.map(({ kind, at }) => {
        // The same words are seen on the chip and put into its longer label.
        const when = laterWhen(at, t, now);
        return (
          <Chip
            key={kind}
            small
            disabled={disabled}
            aria-label={t('teammate.later.chipAria', { when })}
            data-later={kind}
            onClick={() => onPick(at)}
          >
            {when}
          </Chip>
        );
      })}
    </div>
  );
}
