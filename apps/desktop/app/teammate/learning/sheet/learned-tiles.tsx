// How often the right file came first, and how often it would have without learning.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { percentOf, type StatRow, searchLearnView } from '../search-view.ts';
import { RingCompare } from '../tiles/ring-compare.tsx';
import { Stat } from '../tiles/stat.tsx';
import type { Learned } from './use-learned.ts';

export function LearnedTiles({ t, answers, searches }: Learned & { t: Translate }): ReactNode {
  // The rows for searches come ready made from searchLearnView, while those for answers are put
  // together below in the same shape.
  const { rows, base } = searchLearnView(searches);
  // Both are null when there is no summary or nothing was counted, and then no share is shown.
  const [first, firstBase] = [percentOf(answers?.firstRight), percentOf(answers?.firstRightBase)];
  // A count of zero gets no tile. Each figure is judged by itself, so wrongs can stand without
  // reviews.
  const answered: StatRow[] = answers?.reviews ? [{ key: 'reviews', value: answers.reviews }] : [];
  if (answers?.wrongs) answered.push({ key: 'wrongs', value: answers.wrongs, wrong: true });
  if (first !== null) answered.push({ key: 'reviewsFirst', value: first, percent: true });
  return (
    <>
      <Tiles t={t} title={t('teammate.learn.answers')} rows={answered} base={firstBase} />
      <Tiles t={t} title={t('teammate.learn.searches')} rows={rows} base={base} />
    </>
  );
}

interface TilesProps {
  t: Translate;
  title: string;
  rows: readonly StatRow[];
  /** What the share in `rows` would be without learning. */
  base: number | null;
}

function Tiles({ t, title, rows, base }: TilesProps): ReactNode {
  // A group without figures leaves out its heading too.
  if (rows.length === 0) return null;
  return (
    <section aria-label={title}>
      <h4>{title}</h4>
      <div className="tl-tiles">
        {rows.map((row, place) => {
          // The words are looked up by the row's key, so a new key needs its own entry under
          // `teammate.learn.stat`.
          const label = t(`teammate.learn.stat.${row.key}`);
          // Only shares are compared, since the base is in percent. A base of 0 still counts as
          // known, which is why null is tested for: 10 of 12 against 0 of 12 gives a ring with 83
          // and 0.
          const isCompared = row.percent && base !== null;
          return isCompared ? (
            <RingCompare
              key={row.key}
              now={row.value}
              before={base}
              place={place}
              label={label}
              line={t('teammate.learn.was', { percent: base })}
            />
          ) : (
            <Stat key={row.key} row={row} place={place} label={label} spans={rows.length === 1} />
          );
        })}
      </div>
    </section>
  );
}
