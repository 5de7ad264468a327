// Chat hour by hour: what goes wrong today shows here before it shows in the days.
import type { ReactNode } from 'react';
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import { BarTrend, type TrendPoint } from '../../charts/bar-trend.tsx';
import { CHART_C } from '../../charts/palette.ts';
import { Card } from '../sheet/figures.tsx';
import { fmtInt, fmtUsd, plural, roundHalfUp } from '../sheet/numbers.ts';
import './chat.css';

type Hour = ChatStats['hourly'][number];

export function LastHours({ d, index }: { d: ChatStats; index?: number }): ReactNode {
  // Without hours the whole card goes. Hours that are there but hold only zeros keep the card, and
  // the charts show their hints.
  if (d.hourly.length === 0) return null;
  return (
    <Card title="The last 48 hours" subtitle={hoursLine(d.hourly)} wide index={index}>
      <div className="ct-pair">
        <Chart
          title="Chat spend an hour"
          points={pointsOf(
            d.hourly,
            ({ costUsd }) => roundHalfUp(costUsd, 4),
            ({ turns }) => plural(turns, 'message', 'messages'),
          )}
          emptyHint="No spend"
          color={CHART_C.muted}
          format={fmtUsd}
        />
        <Chart
          title="Messages an hour"
          points={pointsOf(
            d.hourly,
            ({ turns }) => turns,
            ({ chatters }) => plural(chatters, 'person', 'people'),
          )}
          emptyHint="No messages"
          valueLabel="messages"
        />
      </div>
    </Card>
  );
}

/**
 * Both sums come first and are divided once, so busy hours weigh more: 2 messages for $0.02 and 8
 * for $0.02 make $0.004 a message, where the mean of the two hourly prices would be $0.00625.
 */
export function hoursLine(hours: readonly Hour[]): string {
  const turns = hours.reduce((sum, hour) => sum + hour.turns, 0);
  const costUsd = hours.reduce((sum, hour) => sum + hour.costUsd, 0);
  const each = turns > 0 ? fmtUsd(costUsd / turns) : '—';
  return `UTC hours. ${fmtInt(turns)} messages for ${fmtUsd(costUsd)} — ${each} a message.`;
}

/** Nothing where all of them are 0. */
export function pointsOf(
  hours: readonly Hour[],
  countOf: (hour: Hour) => number,
  detailOf: (hour: Hour) => string,
): TrendPoint[] {
  // Asks the same `countOf` that makes the bars, so spend that rounds to 0 in every hour also
  // counts as nothing.
  if (!hours.some((hour) => countOf(hour) > 0)) return [];
  return hours.map((hour) => {
    // Cut straight from the ISO text, "2026-12-28T09:00:00.000Z" to "09:00", which keeps it in
    // UTC. A Date would bring in the viewer's time zone unless told otherwise.
    const label = `${hour.hour.slice(11, 13)}:00`;
    const sub = `${hour.hour.slice(0, 10)} ${label} UTC · ${detailOf(hour)}`;
    return { label, sub, value: countOf(hour) };
  });
}

/**
 * `maxBars` comes after the spread, so a caller can't change it. It matches the 48 hours of the
 * title, one bar for each.
 */
function Chart({ title, ...trend }: { title: string } & Parameters<typeof BarTrend>[0]): ReactNode {
  return (
    <figure>
      <figcaption>{title}</figcaption>
      <BarTrend {...trend} maxBars={48} />
    </figure>
  );
}
