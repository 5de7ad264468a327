// The files from which the person picks.
import { type ReactNode, useMemo } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { useParserWarm } from '../../../parser-warm/use-parser-warm.ts';
import { rowTitles } from '../../file-titles/row-titles.ts';
import { OptionRow } from '../pieces/option-row.tsx';
import { whySentence } from '../pieces/why-sentence.ts';
import type { ChooseInputs, Picked } from './use-picked.ts';

export interface ChooseListProps extends Pick<ChooseInputs, 'r' | 'env'> {
  picks: Picked;
  labelId: string;
  isBusy: boolean;
}

export function ChooseList({ r, env, picks, labelId, isBusy }: ChooseListProps): ReactNode {
  const { t, locale, narrow } = env;
  const { rows, groups, severalGo, picked, isPicked, pick } = picks;
  const parse = useParserWarm();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const { titles, whys } = useMemo(() => {
    const first = rows.length > 1;
    const said = rows.map((row) => [row.ref, whySentence(row, env, parse, rows, r.parsed, { first })] as const);
    return { titles: rowTitles(rows, { t, locale, parse }), whys: new Map(said) };
  }, [rows, locale, parse, r.parsed]);

  const stop = picked[0] ?? rows[0];
  const rowOf = (row: OfferCandidate): ReactNode => (
    <OptionRow
      key={row.ref}
      row={row}
      env={env}
      title={titles.get(row.ref)!}
      // A phone has room for one reason.
      why={narrow && rows.length > 1 && !isPicked(row) ? undefined : whys.get(row.ref)}
      askText={r.text}
      role={severalGo ? 'checkbox' : 'radio'}
      isPicked={isPicked(row)}
      isStop={row === stop}
      isBusy={isBusy}
      onPick={() => pick(row)}
    />
  );
  return (
    <div
      className="tt-options"
      data-options=""
      role={severalGo ? 'group' : 'radiogroup'}
      aria-labelledby={labelId}
    >
      {groups
        ? groups.map((members) => (
            <div key={members[0]!.ref} className="tt-options-of" data-several={members.length > 1 || undefined}>
              {members.length > 1 && <small>{t('teammate.thread.oneOfThese')}</small>}
              {members.map(rowOf)}
            </div>
          ))
        : rows.map(rowOf)}
    </div>
  );
}
