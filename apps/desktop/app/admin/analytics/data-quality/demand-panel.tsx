// What people ask to have made.
import type { ReactNode } from 'react';
import type { Demand } from '#shared/service/admin/analytics/data-quality.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { pct } from '../sheet/rates.ts';
import { StepRows } from '../sheet/step-rows.tsx';
import { filledOf } from '../sheet/track.tsx';
import { gradeLabel, SLATE, subjectColor, Tag, TEAL } from './pieces.tsx';
import { type MayBeWithheld, SuppressedOrEmpty } from './suppressed-or-empty.tsx';

/**
 * Bars and percentages have different measures. A bar is drawn against the largest cell, so that
 * small shares can still be told apart, while the caption gives the share of the total. With
 * counts of 3 and 5 among 40 classified, the bar of 5 marks the end of the scale, yet its share is
 * 5 of 40.
 */
export function DemandPanel({ data, kAnon }: MayBeWithheld & { data: Demand }): ReactNode {
  const { cells, totalClassified } = data;
  if (cells.length === 0) return <SuppressedOrEmpty kAnon={kAnon} />;
  const { most, total } = demandScale(data);
  const rows = cells.map(({ subject, contentType, gradeBand, count }) => {
    // The three parts together tell one cell from another, so they serve as its key. They are also
    // the hover text, in the raw words that the tags reword.
    const title = `${subject} · ${contentType} · ${gradeBand}`;
    return {
      key: title,
      label: (
        <span className="dq-cell" title={title}>
          <Tag text={subject} color={subjectColor(subject)} />
          <Tag text={contentType.replaceAll('_', ' ')} color={SLATE} />
          <Tag text={gradeLabel(gradeBand)} color={TEAL} />
        </span>
      ),
      value: fmtInt(count),
      caption: `generations · ${pct(total > 0 ? count / total : null)}`,
      filled: filledOf(count, most),
      color: subjectColor(subject),
    };
  });
  return (
    <>
      <StepRows rows={rows} />
      {totalClassified > 0 && <small>Of {fmtInt(totalClassified)} generations that were classified.</small>}
    </>
  );
}

/** The end of the bars, and what the shares are of. */
export function demandScale({ cells, totalClassified }: Demand): { most: number; total: number } {
  // Starting at 1 keeps the end of the bars above 0. The total can still be 0, if nothing is
  // classified and all counts are 0, and the panel then asks for the share of null instead of
  // dividing.
  return {
    most: cells.reduce((top, { count }) => Math.max(top, count), 1),
    total: totalClassified || cells.reduce((sum, { count }) => sum + count, 0),
  };
}
