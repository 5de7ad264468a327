// What screens of figures and settings are made of.
import { FileLock } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '../core/kit/controls/button.tsx';
import { Switch } from '../core/kit/controls/switch.tsx';
import { DayBars } from '../core/kit/figures/day-bars.tsx';
import { EmptyNote } from '../core/kit/figures/empty-note.tsx';
import { FigureRow } from '../core/kit/figures/figure-row.tsx';
import { RangeSwitch } from '../core/kit/figures/range-switch.tsx';
import { RankedList } from '../core/kit/figures/ranked-list.tsx';
import { StatusPill } from '../core/kit/figures/status-pill.tsx';
import { Disclosure, Row, Section } from '../core/kit/rows/rows.tsx';
import { RANGES } from '../core/kit/skeletons/analytics-range.ts';
import { Pager } from '../core/kit/table/pager.tsx';
import type { Sorted } from '../core/kit/table/sort-arrow.tsx';
import { SortHead } from '../core/kit/table/sort-head.tsx';
import { TableScroll } from '../core/kit/table/table-scroll.tsx';
import { useTranslation } from '../core/words/provider.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * Values may be numbers or finished text such as '37%', and the note may be missing; the same
 * three are drawn in each look.
 */
const FIGURES = [
  { label: 'Answers', value: 1204, note: '64 this week' },
  { label: 'Answered', value: '37%' },
  { label: 'Today', value: 9 },
];
/**
 * Fourteen counts, as many as the label of the bars says; change both together. A day with 0 is
 * among them, to show a bar without height.
 */
const COUNTS = [4, 0, 7, 12, 9, 1, 2, 8, 15, 11, 6, 3, 1, 9];
/**
 * A day is marked as the busiest when its count equals this, here the 15 at index 8. If two days
 * shared the highest count, both would be marked.
 */
const MOST = Math.max(...COUNTS);
/**
 * The shares are given apart because the figures are text. They are measured against the largest:
 * 240 of 812 is about 0.3, and 3 of 812 about 0.004, which tests a bar that is almost nothing.
 */
const PAGES = [
  { key: 'fair', label: 'Spring fair', sub: 'Home', figure: '812', share: 1 },
  { key: 'plan', label: 'Plan of the week', figure: '240', share: 0.3 },
  { key: 'old', label: 'An old page', figure: '3', share: 0.004 },
];

/**
 * The days have no real dates: their index from 0 to 13 serves as `date`. With `at % 7 > 4` the
 * indexes 5, 6, 12 and 13 are weekends, as if the first day were a Monday.
 */
export function DataPieces(): ReactNode {
  // Typed as number so that it can take the other ranges and not just the type of the first. The
  // labels are mapped from the same RANGES, so their order follows it.
  const [range, setRange] = useState<number>(RANGES[0]);
  return (
    <>
      {(['line', 'grid', 'below'] as const).map((look) => (
        <KitRow key={look} name={`Figures beside one another: ${look}`}>
          <FigureRow look={look} figures={FIGURES} />
        </KitRow>
      ))}
      <KitRow name="Over how many days">
        <RangeSwitch value={range} onChange={setRange} labels={RANGES.map((n) => `${n} days`)} aria="Days" />
      </KitRow>
      <DayBars
        days={COUNTS.map((count, at) => ({
          date: String(at),
          count,
          isWeekend: at % 7 > 4,
          isBusiest: count === MOST,
        }))}
        label="Answers of the last 14 days"
        ends={['1 June', 'Today']}
      />
      <RankedList items={PAGES} />
      <KitRow name="How a thing stands">
        <StatusPill>Queued</StatusPill>
        <StatusPill tone="good">Done</StatusPill>
        <StatusPill tone="warn">Running</StatusPill>
        <StatusPill tone="danger">Failed</StatusPill>
      </KitRow>
      <EmptyNote icon={<FileLock size={28} />} title="No copies yet">
        Copies that somebody has sent you are kept here.
      </EmptyNote>
    </>
  );
}

/**
 * The switch and the fold-out keep separate states, so they can be tried independently. Opening
 * the danger row shows a line of text; nothing is deleted.
 */
export function RowPieces(): ReactNode {
  const [isOn, setOn] = useState(true);
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Section title="Sharing" aside={<Button look="outline">Invite</Button>}>
        <Row
          title="Anyone with the link"
          sub="They can read, and write comments."
          control={<Switch isOn={isOn} label="Anyone with the link" onChange={setOn} />}
        />
        <Disclosure
          title="Delete the workspace"
          sub="With everything in it."
          action="Delete"
          tone="danger"
          isOpen={isOpen}
          onToggle={() => setOpen(!isOpen)}
        >
          Type its name.
        </Disclosure>
      </Section>
      <SortedTable />
    </>
  );
}

/**
 * Their order follows the points neither up nor down, so both directions of sorting visibly move
 * rows. Names are the row keys and must differ.
 */
const STUDENTS = [
  { name: 'Ada', points: 18 },
  { name: 'Boris', points: 7 },
  { name: 'Chiara', points: 12 },
];

/**
 * Sorts by points alone: the head of the names gets null and an empty handler. The pager moves its
 * own number between four pages, but the rows are not cut by it, so all three students stay in
 * view.
 */
function SortedTable(): ReactNode {
  const { t } = useTranslation();
  const [page, setPage] = useState(0);
  // The click handler switches between 'asc' and 'desc'. The type also admits null, which the
  // comparison below would treat like 'desc'.
  const [sorted, setSorted] = useState<Sorted>('desc');
  // `toSorted` returns a new array; `sort` would reorder the shared STUDENTS in place. Going down
  // gives 18, 12, 7, going up 7, 12, 18.
  const rows = STUDENTS.toSorted((a, b) => (sorted === 'asc' ? a.points - b.points : b.points - a.points));
  return (
    <>
      <TableScroll>
        <table className="ds-table">
          <thead>
            <tr>
              <SortHead label="Student" sorted={null} onSort={() => {}} />
              <SortHead
                label="Points"
                isNumeric
                sorted={sorted}
                onSort={() => setSorted(sorted === 'asc' ? 'desc' : 'asc')}
              />
            </tr>
          </thead>
          <tbody>
            {rows.map(({ name, points }) => (
              <tr key={name}>
                <th scope="row">{name}</th>
                <td data-numeric="" data-strong="">
                  {points}
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </TableScroll>
      <Pager t={t} page={page} pages={4} onPage={setPage} />
    </>
  );
}
