// Whether people chat, get something out of it, and come back.
import type { ReactNode } from 'react';
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { MultiSeriesTrend } from '../../charts/multi-series-trend.tsx';
import { CHART_C } from '../../charts/palette.ts';
import { Card, Column } from '../sheet/figures.tsx';
import { plural, shortDay } from '../sheet/numbers.ts';
import type { Rate } from '../sheet/rates.ts';
import { ShareBar } from '../sheet/share-bar.tsx';
import './chat.css';
import { madeFunnel, returnRows, turnMix } from './chat-figures.ts';
import { Funnel, Scorecard } from './panels.tsx';

/**
 * Hands the same answer to every part; what needs working out is done in chat-figures, and the
 * parts here only lay it out. The card indexes go on from 1 to 4 across the components, so a card
 * put in between shifts those after it.
 */
export function Overview({ d }: { d: ChatStats }): ReactNode {
  return (
    <>
      <Days d={d} />
      <Made d={d} />
      <Column>
        <Returns d={d} />
        <Card title="What the answers were" index={4}>
          <ShareBar label="Answers" parts={turnMix(d)} />
        </Card>
      </Column>
      <Scorecard d={d} />
    </>
  );
}

function Days({ d }: { d: ChatStats }): ReactNode {
  const { daily } = d;
  // Wraps one field of the days as a list with a single series, the shape a panel takes. The key
  // is limited to the two counts, so that `day[key]` is a number.
  const series = (key: 'chatters' | 'turns', label: string, color: string) => [
    { key, label, color, values: daily.map((day) => day[key]) },
  ];
  // Buckets and values are both mapped from `daily` in its own order, so the n-th value belongs to
  // the n-th day. Filtering one of them alone would move bars to the wrong day. People and
  // messages get a panel each, as messages would dwarf people on a shared one.
  return (
    <Card title="Day by day" wide index={1}>
      <MultiSeriesTrend
        buckets={daily.map(({ day }) => ({ label: shortDay(day), sub: day }))}
        panels={[
          {
            kind: 'bar',
            height: 110,
            caption: 'People',
            series: series('chatters', 'People', CHART_C.teal),
          },
          {
            kind: 'bar',
            height: 70,
            caption: 'Messages',
            series: series('turns', 'Messages', CHART_C.muted),
          },
        ]}
      />
    </Card>
  );
}

function Made({ d }: { d: ChatStats }): ReactNode {
  // Just one of two things happens: opening is a step and `openedAside` is null, or the step is
  // gone and its count stands in the note below.
  const { steps, openedAside } = madeFunnel(d);
  return (
    <Card title="What people get out of it" subtitle="Each step counts people." index={2}>
      <Funnel steps={steps} />
      {openedAside !== null && (
        <p>
          <small>
            {plural(openedAside, 'person', 'people')} opened something, but that wasn’t counted on all of these
            days.
          </small>
        </p>
      )}
    </Card>
  );
}

/**
 * The two groups are set side by side with the gap between them. A row whose day isn't over for
 * anybody stays in the table with dashes, so the table keeps its three rows. With 29 of 200
 * against 9 of 200, the first reads 15%, 5% and +10 pts.
 */
function Returns({ d }: { d: ChatStats }): ReactNode {
  return (
    <Card
      title="Do those who chat come back to Lumivex?"
      subtitle="New people, by whether they chatted on the day they signed up. Only those count for whom the day is over."
      pad={false}
      index={3}
    >
      <TableScroll>
        <table className="ds-table">
          <thead>
            <tr>
              <th scope="col">There again</th>
              <th scope="col" data-numeric>
                Chatted
              </th>
              <th scope="col" data-numeric>
                Didn’t
              </th>
              <th scope="col" data-numeric>
                Gap
              </th>
            </tr>
          </thead>
          <tbody>
            {returnRows(d).map(({ key, label, chat, non, gap }) => (
              <tr key={key}>
                <th scope="row">{label}</th>
                <td data-numeric>
                  <Share {...chat} />
                </td>
                <td data-numeric>
                  <Share {...non} />
                </td>
                <td data-numeric>{gap === null ? '—' : pointsText(gap)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </TableScroll>
    </Card>
  );
}

/**
 * Keeps the counts next to the per cent, so that a high share of very few people can be told from
 * one of many. Without a rate the counts are left out as well.
 */
const Share = ({ pct, kOfN }: Rate): ReactNode =>
  pct === null ? (
    '—'
  ) : (
    <>
      <b>{pct}</b> <small>{kOfN}</small>
    </>
  );

/** "+4 pts", "−1 pt": percentage points. */
const pointsText = (gap: number): string =>
  `${gap > 0 ? '+' : gap < 0 ? '−' : ''}${plural(Math.abs(gap), 'pt', 'pts')}`;
