// Who uses the program the most.
import type { ReactNode } from 'react';
import {
  POWER_SORTS,
  type PowerSort,
  type PowerUser,
  type PowerUsers,
} from '#shared/service/admin/analytics/power-users.ts';
import { SortHead } from '../../../core/kit/table/sort-head.tsx';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { flaggedName } from '../../countries/names.ts';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { Card, Tile, Tiles } from '../sheet/figures.tsx';
import { fmtCompact, fmtInt, fmtUsd, plural } from '../sheet/numbers.ts';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { rangeLabel } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { SheetControls } from '../sheet/sheet-controls.tsx';
import { ago } from './ago.ts';
import { ConcentrationCard } from './concentration.tsx';
import './power-users.css';

const sortCodec = enumCodec(POWER_SORTS, 'gens');

/**
 * Heads and cells are both drawn from this, and the Record type demands an entry for each sort. A
 * key is also the field of PowerUser that tells whether the cell is muted, so the two names must
 * agree.
 */
const COLUMNS: Record<
  PowerSort,
  { label: string; text(user: PowerUser): string; tip?(user: PowerUser): string }
> = {
  gens: { label: 'Generations', text: ({ gens }) => fmtInt(gens) },
  tokens: {
    label: 'Tokens',
    text: ({ tokens }) => fmtCompact(tokens),
    // The cell has the shortened number, so the full one is kept for the tooltip.
    tip: ({ tokens }) => `${fmtInt(tokens)} tokens`,
  },
  costUsd: { label: 'Cost', text: ({ costUsd }) => fmtUsd(costUsd) },
  activeDays: { label: 'Active days', text: ({ activeDays }) => fmtInt(activeDays) },
  lastAt: { label: 'Last seen', text: ({ lastAt }) => ago(lastAt), tip: ({ lastAt }) => timeOf(lastAt) },
};

/**
 * COLUMNS above may name this constant before it is set, because its functions run when a table is
 * drawn, after the module has loaded. The time is in the reader's own time zone; none gives an
 * empty text, as the cell has its dash from ago.
 */
const timeOf = (time: string | null): string => (time ? new Date(time).toLocaleString('en-GB') : '');

/**
 * The chosen sort lives in the address and is part of the query, so a click on a column head leads
 * to another request instead of a sorting in the browser.
 */
export function SysAdminPowerUsers(): ReactNode {
  const address = useSheetAddress();
  const [sort, setSort] = useUrlState('sort', sortCodec);
  const figures = useFigures('analytics/power-users', `${address.query}&sort=${sort}`);
  const controls = <SheetControls address={address} countries={figures.answer?.countries} />;
  return (
    <Sheet question="Who uses it the most?" figures={figures} controls={controls} lede={lede}>
      {(answer) => (
        <>
          <Tiles>
            <Tile label="People" value={fmtInt(answer.totals.users)} sub="who have asked the AI for anything" />
            <Tile label="Generations" value={fmtInt(answer.totals.gens)} sub="without AI edits" />
            <Tile label="Tokens" value={fmtCompact(answer.totals.tokens)} sub="read and written" />
          </Tiles>
          <ConcentrationCard {...answer} />
          <Card title="The heaviest users" count={answer.users.length} pad={false} wide index={2}>
            <UserTable users={answer.users} sort={answer.sort} onSort={setSort} />
          </Card>
          <small>
            <PeopleNote people={address.people} />
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * For 40 people and a top tenth of 62 it says that 40 people have used the AI and that the keenest
 * tenth has made 62% of everything. That share is one of generations, not of tokens or cost.
 */
export function lede({ totals, concentration, window }: PowerUsers): string {
  // Needs its own sentence, since there is no share to tell of when nobody is there.
  if (totals.users === 0) return `Nobody has asked the AI for anything in ${rangeLabel(window.days)}.`;
  const people = plural(totals.users, 'person has', 'people have');
  const used = `${people} used the AI in ${rangeLabel(window.days)}.`;
  // Of fewer, a tenth is nobody.
  if (totals.users < 10) return used;
  return `${used} The keenest tenth has made ${concentration.gens.top10pct}% of everything.`;
}

interface UserTableProps {
  users: readonly PowerUser[];
  /**
   * Taken from the answer and not from the address: while a new order is being fetched, the marked
   * column is still the one the rows at hand belong to.
   */
  sort: PowerSort;
  /**
   * Changes the address alone; the rows move when the new answer is there.
   */
  onSort(sort: PowerSort): void;
}

/**
 * Rows are drawn in the order they came in. The columns follow POWER_SORTS in the head and in the
 * body, which keeps each number under its label. A value of 0 or null is muted, yet its text still
 * comes from COLUMNS, such as a dash for someone never seen.
 */
function UserTable({ users, sort, onSort }: UserTableProps): ReactNode {
  if (users.length === 0) return <p className="sh-empty">Nobody in this range.</p>;
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">Person</th>
            {POWER_SORTS.map((column) => (
              <SortHead
                key={column}
                label={COLUMNS[column].label}
                sorted={column === sort ? 'desc' : null}
                isNumeric
                onSort={() => onSort(column)}
              />
            ))}
            <th scope="col" data-numeric>
              Signed up
            </th>
          </tr>
        </thead>
        <tbody>
          {users.map((user) => (
            <tr key={user.id}>
              <th scope="row">
                {user.name}
                <small>{flaggedName(user.country)}</small>
              </th>
              {POWER_SORTS.map((column) => (
                <Num
                  key={column}
                  value={COLUMNS[column].text(user)}
                  active={column === sort}
                  title={COLUMNS[column].tip?.(user)}
                  muted={!user[column]}
                />
              ))}
              <Num value={ago(user.signedUpAt)} title={timeOf(user.signedUpAt)} />
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}

interface NumProps {
  value: ReactNode;
  /** The table is sorted by it. */
  active?: boolean;
  /**
   * Undefined for a column that has no tip.
   */
  title?: string;
  /** There is nothing. */
  muted?: boolean;
}

/**
 * False is turned into undefined because React would write data-active="false", which a selector
 * for the bare attribute matches too. Undefined leaves the attribute out.
 */
export function Num({ value, active = false, title, muted = false }: NumProps): ReactNode {
  return (
    <td
      className="pu-num"
      data-numeric
      data-active={active || undefined}
      data-muted={muted || undefined}
      title={title}
    >
      {value}
    </td>
  );
}
