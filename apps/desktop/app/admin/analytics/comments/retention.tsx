// Whether those who comment do it again.
import type { ReactNode } from 'react';
import type { CommentReturns } from '#shared/service/admin/analytics/comments.ts';
import { Card, Stat } from '../sheet/figures.tsx';
import { fmtInt } from '../sheet/numbers.ts';
import { rate } from '../sheet/rates.ts';
import { filledOf, Track } from '../sheet/track.tsx';
import './comments.css';

export function Retention({ r, index }: { r: CommentReturns; index?: number }): ReactNode {
  const { newCommenters, cameBack, eligible7d, back7d, returning, commentDays } = r;
  const most = commentDays.reduce((top, { people }) => Math.max(top, people), 1);
  const inWeek = eligible7d > 0 ? ` · ${rate(back7d, eligible7d).pct} within a week` : '';
  return (
    <Card title="Do commenters come back?" index={index}>
      <Stat
        value={rate(cameBack, newCommenters).pct ?? '—'}
        label={`of ${fmtInt(newCommenters)} first-time commenters commented again on a later day${inWeek}`}
      />
      <p>{fmtInt(returning)} commenters this range had commented before it.</p>
      <h3 className="cm-heading">Days each person commented on</h3>
      <ul className="sh-bars">
        {commentDays.map(({ bucket, people }) => (
          <li key={bucket}>
            <span>
              {bucket} {bucket === '1' ? 'day' : 'days'}
            </span>
            <Track filled={filledOf(people, most)} />
            <b>{fmtInt(people)}</b>
          </li>
        ))}
      </ul>
    </Card>
  );
}
