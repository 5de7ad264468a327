// What chat costs.
import type { ReactNode } from 'react';
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import { Card, Stat, Tiles } from '../sheet/figures.tsx';
import { fmtUsd, plural } from '../sheet/numbers.ts';
import { rangeLabel } from '../sheet/rates.ts';
import { LastHours } from './last-hours.tsx';

export function Cost({ d }: { d: ChatStats }): ReactNode {
  const { burn, usage, headline, window } = d;
  // `chatters` divides the cost a person, while `turns` serves just the closing line. The price of
  // a message divides by `usage.turns`, as the tile in the scorecard does, so the two agree.
  const { turns, chatters } = headline.current;
  // Averages are whole cost over whole count: $12.50 for 400 messages and 103 people is about
  // $0.031 and $0.12. A count of 0 gives a dash, not Infinity.
  return (
    <>
      <Card wide index={1}>
        <Tiles>
          <Stat value={fmtUsd(burn.costUsd)} label={`in ${rangeLabel(window.days)}`} />
          <Stat value={usage.turns > 0 ? fmtUsd(burn.costUsd / usage.turns) : '—'} label="a message" />
          <Stat value={chatters > 0 ? fmtUsd(burn.costUsd / chatters) : '—'} label="a person" />
          <Stat value={fmtUsd(headline.projectedMonthUsd)} label="a month, at this week’s rate" />
        </Tiles>
      </Card>
      <LastHours d={d} index={2} />
      <small>
        What answering {plural(turns, 'message', 'messages')} has cost. What chat has had built counts with the
        generations.
      </small>
    </>
  );
}
