// An ask may mean either of two people of the same name: the person who is asked knows which.
import type { ReactNode } from 'react';
import type { OfferCandidate, WhichQuestion } from '#shared/teammate/records/offers.ts';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import './which-person.css';

export interface WhichPersonProps {
  which: WhichQuestion;
  rows: readonly OfferCandidate[];
  /** Who asks. */
  asker: string;
  /** The chosen file's ref. */
  picked: string | null;
  onPick(ref: string): void;
}

/** Nothing is asked where only one of them has files here. */
export function WhichPerson({ which, rows, asker, picked, onPick }: WhichPersonProps): ReactNode {
  const { t } = useTranslation();
  const options = which.options.flatMap(({ label, refs }) => {
    const ref = refs.find((one) => rows.some((row) => row.ref === one));
    return ref === undefined ? [] : [{ label, ref }];
  });
  if (options.length < 2) return null;
  return (
    <fieldset className="tt-which">
      <legend>{t('teammate.thread.whichPerson', { name: asker })}</legend>
      {options.map(({ label, ref }) => (
        <Chip key={ref} small isChosen={ref === picked} onClick={() => onPick(ref)}>
          <bdi>{label}</bdi>
        </Chip>
      ))}
    </fieldset>
  );
}
