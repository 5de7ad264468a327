// What people use chat for, where, and with what in hand.
import type { ReactNode } from 'react';
import type { ChatStats } from '#shared/service/admin/analytics/chat.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { MultiSeriesTrend } from '../../charts/multi-series-trend.tsx';
import { Card, Column } from '../sheet/figures.tsx';
import { fmtInt, shortDay } from '../sheet/numbers.ts';
import { intentRows, weeklySeries } from './chat-figures.ts';
import { FirstUses, Shares } from './panels.tsx';

/**
 * A return within a week can be seen only if the range is longer than this.
 */
const WEEK_DAYS = 7;

/**
 * Labels by the keys the service sends. A key that isn't listed here still gets its row, under
 * whatever labelFor makes of it.
 */
const SURFACES = {
  panel: 'In the panel beside a page',
  page: 'On the chat’s own page',
  home: 'On the start page',
  phone: 'On a phone',
};
const ATTACHMENTS = {
  none: 'Nothing',
  page: 'A page',
  document: 'A document',
  picture: 'A picture',
  sheet: 'A spreadsheet',
};

/**
 * Spreads `d.uses` over the cards: surfaces and attachments have the same shape and share one
 * component, while intents and weeks are worked out in chat-figures first. The note on short
 * ranges appears at 7 days or fewer, so a range of 7 has it and one of 30 hasn't.
 */
export function Uses({ d }: { d: ChatStats }): ReactNode {
  const { firstUses, surfaces, attachments } = d.uses;
  return (
    <>
      <Intents d={d} />
      <Column>
        <Weeks d={d} />
        <Card title="Where they chat" index={3}>
          <Shares rows={surfaces} labels={SURFACES} />
        </Card>
        <Card title="What they bring along" index={4}>
          <Shares rows={attachments} labels={ATTACHMENTS} />
        </Card>
      </Column>
      <Card
        title="What they came for first"
        subtitle={`People who are new to chat, and how many of them chatted again within a week.${d.window.days > WEEK_DAYS ? '' : ' That can’t be told in so short a range.'}`}
        index={3}
      >
        <FirstUses uses={firstUses} />
      </Card>
    </>
  );
}

/**
 * Labels and series both follow `d.uses.weekly` in its order, so the n-th value belongs to the
 * n-th week; sorting one alone would shift the columns. The stack is the five leading uses plus
 * the rest, so its height is the week's total: with six uses of 10 messages, five layers of 10 and
 * a rest of 10 make 60.
 */
function Weeks({ d }: { d: ChatStats }): ReactNode {
  return (
    <Card title="Week by week" subtitle="Messages. The first and the last week may not be whole." index={2}>
      <MultiSeriesTrend
        buckets={d.uses.weekly.map(({ week }) => ({ label: shortDay(week), sub: 'the week from this Monday' }))}
        panels={[{ kind: 'stacked', height: 200, caption: 'Messages', series: weeklySeries(d) }]}
      />
    </Card>
  );
}

/**
 * Lists every use the service sends, also those the weekly chart puts together as the rest. Shares
 * are rounded one by one, so three equal uses show 33% each and 99% in sum. "Came back" has the
 * main users below it, not all users of the row; the counts are in the cell's title, and where it
 * is nobody's main use there is a dash.
 */
function Intents({ d }: { d: ChatStats }): ReactNode {
  return (
    <Card title="What people use chat for" pad={false} wide index={1}>
      <TableScroll>
        <table className="ds-table">
          <thead>
            <tr>
              <th scope="col">Use</th>
              <th scope="col" data-numeric>
                Messages
              </th>
              <th scope="col" data-numeric>
                Share
              </th>
              <th scope="col" data-numeric>
                People
              </th>
              <th scope="col" data-numeric title="People who use chat for this more than for anything else">
                Main use of
              </th>
              <th
                scope="col"
                data-numeric
                title="Of those whose main use it is: they chatted on more than one day in this range"
              >
                Came back
              </th>
            </tr>
          </thead>
          <tbody>
            {intentRows(d).map(({ key, label, turns, share, users, mainPeople, returning }) => (
              <tr key={key}>
                <th scope="row">{label}</th>
                <td data-numeric>{fmtInt(turns)}</td>
                <td data-numeric>{share.pct}</td>
                <td data-numeric>{fmtInt(users)}</td>
                <td data-numeric>{fmtInt(mainPeople)}</td>
                <td data-numeric title={returning.kOfN}>
                  {returning.pct ?? '—'}
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </TableScroll>
    </Card>
  );
}
