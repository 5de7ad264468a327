// Who visits the program, whether it does what they ask of it, and with what they come.
import type { ReactNode } from 'react';
import type { VisitorStats } from '#shared/service/admin/analytics/visitors.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { DEVICES, languageName } from '../feed-funnel/words.ts';
import { Card, Column } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt, plural } from '../sheet/numbers.ts';
import { ChosenCountry, RangeControls } from '../sheet/range-controls.tsx';
import { rangeLabel, rate } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { OS_LABEL } from '../sign-in-flow/group-labels.ts';
import { ActionTableRow, RowLimiter, SessionsByDayTable, SubTable } from './tables.tsx';
import { isCurrentVersion, VersionChip } from './versions.tsx';

/**
 * Shared by the actions and the versions; RowLimiter puts a button below a list that is longer.
 */
const MOST_ROWS = 8;

/**
 * The address supplies the query and both controls, so the range and country that are picked are
 * those that the figures are asked for. One answer then feeds the lede and every card, which keeps
 * their numbers on the same range.
 */
export function SysAdminAnalytics(): ReactNode {
  const address = useSheetAddress();
  const figures = useFigures('analytics/visitors', address.query);
  const controls = (
    <>
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  // Each Breakdown brings its own `nameOf`, since the answer has raw keys: devices, systems and
  // browsers go through a table of labels, languages through a function, and a referrer is its own
  // name unless it is empty.
  return (
    <Sheet question="Who visits the program?" figures={figures} controls={controls} lede={lede}>
      {(answer) => (
        <>
          <Actions rows={answer.actions} />
          <Card
            title="Sessions a day"
            subtitle="The last two weeks of the range at most."
            pad={false}
            index={2}
          >
            <SessionsByDayTable rows={answer.sessions} />
          </Card>
          <Column>
            <Versions {...answer} />
            <Breakdown
              title="Devices"
              rows={answer.breakdowns.device}
              nameOf={(key) => labelFor(DEVICES, key)}
            />
            <Breakdown title="Systems" rows={answer.breakdowns.os} nameOf={(key) => labelFor(OS_LABEL, key)} />
          </Column>
          <Breakdown
            title="Browsers"
            rows={answer.breakdowns.browser}
            nameOf={(key) => labelFor(BROWSERS, key)}
          />
          <Breakdown title="Languages" rows={answer.breakdowns.language} nameOf={languageName} />
          <Breakdown
            title="Sites that led here"
            rows={answer.breakdowns.referrer}
            nameOf={(host) => host || 'None'}
          />
        </>
      )}
    </Sheet>
  );
}

/**
 * Sums the sessions of the whole range, while the table below shows 14 days at most, so the two
 * needn't add up to the same number.
 */
export function lede({ sessions, window }: VisitorStats): string {
  const countOf = (those: VisitorStats['sessions']): number => those.reduce((sum, { count }) => sum + count, 0);
  // `all` takes in each user type there is, `guests` just the one. With 30 guest sessions and 10
  // others, the share is worked out from 30 of 40.
  const [all, guests] = [countOf(sessions), countOf(sessions.filter(({ userType }) => userType === 'guest'))];
  const range = rangeLabel(window.days);
  // Returns before the share is worked out, as there is nothing to divide by.
  if (all === 0) return `Nobody has visited in ${range}.`;
  return `${plural(all, 'session', 'sessions')} in ${range}, ${rate(guests, all).pct} of them by guests.`;
}

const BROWSERS = {
  chrome: 'Chrome',
  safari: 'Safari',
  firefox: 'Firefox',
  edge: 'Edge',
  opera: 'Opera',
  samsung: 'Samsung Internet',
  other: 'Another browser',
};

/**
 * Table of actions in the order of the answer, cut to the first rows until the reader asks for
 * more. The order therefore decides which actions are seen at first.
 */
function Actions({ rows }: { rows: VisitorStats['actions'] }): ReactNode {
  // `columns` has to match the number of headings, because the button's row spans that many cells.
  // The key is set on ActionTableRow here, as RowLimiter adds none, so action names must be
  // unique.
  return (
    <Card title="What people do" pad={false} wide index={1}>
      <TableScroll>
        <table className="ds-table">
          <thead>
            <tr>
              <th scope="col">action</th>
              <th scope="col" data-numeric>
                volume
              </th>
              <th
                scope="col"
                data-numeric
                title="Of what didn’t fail by the person’s own doing, how much the service has done"
              >
                reliability
              </th>
              <th scope="col" data-numeric title="By the person’s own doing / by the service’s fault">
                failures
              </th>
            </tr>
          </thead>
          <tbody>
            <RowLimiter rows={rows} cap={MOST_ROWS} columns={4}>
              {(row) => <ActionTableRow key={row.name} row={row} />}
            </RowLimiter>
          </tbody>
        </table>
      </TableScroll>
    </Card>
  );
}

/**
 * Gets the whole answer spread into it and reads two fields. Each version is compared with the
 * deployed one by commit where the texts differ, so more than one row can be marked as current,
 * for instance when two texts have the same commit at different lengths.
 */
function Versions({ versions, deployedVersion }: VisitorStats): ReactNode {
  return (
    <Card title="Versions in use" subtitle="Sessions by the version of their window." pad={false} index={3}>
      <table className="ds-table" aria-label="Sessions by version">
        <tbody>
          <RowLimiter rows={versions} cap={MOST_ROWS} columns={2}>
            {({ version, sessions }) => (
              <tr key={version}>
                <th scope="row">
                  <VersionChip version={version} isCurrent={isCurrentVersion(version, deployedVersion)} />
                </th>
                <td data-numeric>{fmtInt(sessions)}</td>
              </tr>
            )}
          </RowLimiter>
        </tbody>
      </table>
    </Card>
  );
}

/**
 * `rows` borrows the type of the systems, and the rows of the other breakdowns are passed under it
 * too, so all of them need the same shape of label and count.
 */
interface BreakdownProps {
  title: string;
  rows: VisitorStats['breakdowns']['os'];
  /**
   * Turns a raw key into what the reader sees. It has to give different names for different keys,
   * because SubTable uses the name as the key of its row.
   */
  nameOf(key: string): string;
}

function Breakdown({ title, rows, nameOf }: BreakdownProps): ReactNode {
  // Named before the table gets them, so SubTable needs to know only which fields to read. Counts
  // and order stay as they are.
  const named = rows.map(({ label, count }) => ({ label: nameOf(label), count }));
  return (
    <Card title={title} pad={false} index={4}>
      <SubTable rows={named} label="label" count="count" name={title} />
    </Card>
  );
}
