// A short list of counts, each with its share of them all.
import type { ReactNode } from 'react';
import { fmtNum } from '../../kit/numbers.ts';
import { Card } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { rate } from '../sheet/rates.ts';
import { METHOD_LABEL, TOTALS_LABEL } from './group-labels.ts';
import './sign-in-flow.css';

export interface TotalsProps {
  title: string;
  /**
   * The keys are looked up among the methods, the errors and the steps at once, so one component
   * serves lists of each kind.
   */
  counts: Readonly<Record<string, number>>;
  /** Under the list. */
  extra?: ReactNode;
  index?: number;
}

export function Totals({ title, counts, extra, index }: TotalsProps): ReactNode {
  // Object.entries makes a new array, so sorting it in place leaves `counts` as it was. The
  // largest comes first, and equal counts keep the order they had.
  const rows = Object.entries(counts).sort((a, b) => b[1] - a[1]);
  // This sum is the figure in the corner of the card and the whole for each share: counts of 30
  // and 10 give 40, so the shares are of 40. An empty list adds up to 0, and then there is no row
  // to divide.
  const total = rows.reduce((sum, [, count]) => sum + count, 0);
  return (
    <Card title={title} actions={<b>{fmtNum(total)}</b>} index={index}>
      <ul className="sf-totals">
        {rows.map(([key, count]) => (
          <li key={key}>
            {labelFor({ ...METHOD_LABEL, ...TOTALS_LABEL }, key)}
            <span>
              <b>{fmtNum(count)}</b> · {rate(count, total).pct}
            </span>
          </li>
        ))}
        {rows.length === 0 && <li>None in this window</li>}
      </ul>
      {extra && <small>{extra}</small>}
    </Card>
  );
}
