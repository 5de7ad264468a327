// The table of answers. A press on a column's name sorts all of them, dragging it moves the column, and a filter begins beside it.
import { ListFilter } from 'lucide-react';
import { type DragEvent, Fragment, type KeyboardEvent, type ReactNode, useState } from 'react';
import type { ResponseColumn } from '#shared/responses/columns.ts';
import { SUBMITTED_BY_COL_ID, SUBMITTED_COL_ID } from '#shared/responses/routes.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { ariaSort, SortArrow, type Sorted } from '../../core/kit/table/sort-arrow.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { formatDateTime } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type FilterField, filterFieldOf } from '../filters/fields.ts';
import { whenOf } from './cards.tsx';
import { Cell } from './cells.tsx';
import { answerIn, columnFacts, moveColumn, type ResponseColumnMeta } from './column-facts.ts';
import type { TableView } from './table-view.ts';
import { nameIn, type ShownSubmission, TestBadge, VerifiedBadge } from './who.tsx';
import './table.css';

/**
 * Pairs the field, by which a cell finds its value in a row, with the facts that give the column
 * its label, its alignment and its filter.
 */
export interface ShownColumn {
  field: ResponseColumn;
  meta: ResponseColumnMeta;
}

export interface ResponsesTableProps {
  rows: readonly ShownSubmission[];
  columns: readonly ShownColumn[];
  /** Somebody has given their name. */
  hasNames: boolean;
  /** The column of names that the answers themselves have. */
  names?: ResponseColumn;
  view: TableView;
  changeView(change: Partial<TableView>): void;
  filterBy(field: FilterField): void;
  fresh: ReadonlySet<string>;
  /** What stands above a row that begins a group. */
  groupAbove(at: number): ReactNode;
}

/**
 * One column ready to draw. The head and each row run over the same list of these, so a heading
 * and its cells can't fall out of step, and the `id` serves sorting, dragging and the kept order
 * alike.
 */
interface Leaf {
  id: string;
  label: string;
  isEnd: boolean;
  filter?: FilterField;
  cell(row: ShownSubmission): ReactNode;
}

/**
 * Page, sorting and order belong to the caller: a press or a drop only asks for a change through
 * `changeView`, and the new `view` comes back as a prop. The one state held here is the column
 * under a dragged one.
 */
export function ResponsesTable(props: ResponsesTableProps): ReactNode {
  const { rows, view, changeView, filterBy, fresh, groupAbove } = props;
  const { t } = useTranslation();
  const [dropAt, setDropAt] = useState<string | null>(null);
  const leaves = useLeaves(props);
  const order = leaves.map(({ id }) => id);

  // A null `sortBy` stands for the time of the answers, so a view of null and 'desc' marks the
  // submitted column as descending and gives null for the others.
  const sortedOf = (id: string): Sorted => ((view.sortBy ?? SUBMITTED_COL_ID) === id ? view.sortDir : null);
  // Another column goes from unsorted to 'asc', then 'desc', then back to the newest answers
  // first. The submitted column has no unsorted step of its own and only turns between 'desc' and
  // 'asc'. Each change returns to page 0, since the old page would hold other rows in the new
  // order.
  const sort = (id: string): void => {
    const sorted = sortedOf(id);
    if (id === SUBMITTED_COL_ID)
      changeView({ sortBy: null, sortDir: sorted === 'desc' ? 'asc' : 'desc', page: 0 });
    else if (sorted === 'desc') changeView({ sortBy: null, sortDir: 'desc', page: 0 });
    else changeView({ sortBy: id, sortDir: sorted === 'asc' ? 'desc' : 'asc', page: 0 });
  };
  // Stores the ids of all the columns now shown, not just the two concerned. A missing neighbour
  // or a move that changes nothing leaves the view alone.
  const move = (dragged: string, drop: string | undefined): void => {
    const next = drop && moveColumn(order, dragged, drop);
    if (next) changeView({ order: next });
  };
  const onKey = (event: KeyboardEvent, id: string): void => {
    // Keys pressed on the filter button bubble up to here. Without this check, Enter on the button
    // would sort the column and its own press would be prevented.
    if (event.target !== event.currentTarget) return;
    if (event.key === 'Enter' || event.key === ' ') {
      event.preventDefault();
      sort(id);
    } else if (event.altKey && (event.key === 'ArrowLeft' || event.key === 'ArrowRight')) {
      event.preventDefault();
      // Left means back only where text runs from left to right. With 'rtl' both sides of the
      // comparison are true for ArrowLeft, so `isBack` is false and the column moves one place on
      // in the order.
      const isBack = (event.key === 'ArrowLeft') !== (document.documentElement.dir === 'rtl');
      // At either end the index falls outside the list, such as -1 for the first column, and the
      // undefined neighbour makes `move` do nothing.
      move(id, order[order.indexOf(id) + (isBack ? -1 : 1)]);
    }
  };
  const drop = (event: DragEvent, id: string): void => {
    event.preventDefault();
    setDropAt(null);
    // A drop that carries no column gives an empty text here, which `moveColumn` doesn't find in
    // the order, so nothing moves.
    move(event.dataTransfer.getData(DRAGGED), id);
  };

  return (
    <TableScroll className="at-sheet">
      <table className="at-table" data-testid="responses-table">
        <thead>
          <tr>
            {leaves.map(({ id, label, isEnd, filter }) => {
              const sorted = sortedOf(id);
              return (
                <th
                  key={id}
                  scope="col"
                  tabIndex={0}
                  aria-sort={ariaSort(sorted)}
                  title={t('publish.sortHint')}
                  data-end={isEnd || undefined}
                  data-drop={dropAt === id || undefined}
                  data-column={id}
                  draggable
                  onClick={() => sort(id)}
                  onKeyDown={(event) => onKey(event, id)}
                  onDragStart={({ dataTransfer }) => {
                    dataTransfer.setData(DRAGGED, id);
                    dataTransfer.effectAllowed = 'move';
                  }}
                  onDragOver={(event) => {
                    // While something is dragged over, the browser shows only the types of its
                    // data, not the data itself, so the type alone must tell a column from a file
                    // or a piece of text.
                    if (!event.dataTransfer.types.includes(DRAGGED)) return;
                    // Without this the browser refuses the drop, and `onDrop` would not run.
                    event.preventDefault();
                    setDropAt(id);
                  }}
                  onDragLeave={() => setDropAt(null)}
                  onDragEnd={() => setDropAt(null)}
                  onDrop={(event) => drop(event, id)}
                >
                  <div className="at-head">
                    <span dir="auto">{label}</span>
                    <SortArrow sorted={sorted} />
                    {filter && (
                      <IconButton
                        label={t('answers.filterColumn', { column: label.slice(0, 60) })}
                        onClick={(event) => {
                          // The button lies inside the heading, so its click would otherwise go on
                          // to sort the column as well.
                          event.stopPropagation();
                          filterBy(filter);
                        }}
                      >
                        <ListFilter size={14} />
                      </IconButton>
                    )}
                  </div>
                </th>
              );
            })}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, at) => {
            const group = groupAbove(at);
            return (
              <Fragment key={row.id}>
                {group && (
                  <tr>
                    <th className="at-group" scope="colgroup" colSpan={Math.max(1, leaves.length)}>
                      {group}
                    </th>
                  </tr>
                )}
                <tr data-fresh={fresh.has(row.id) || undefined}>
                  {leaves.map(({ id, isEnd, cell }) => (
                    <td key={id} data-end={isEnd || undefined}>
                      {cell(row)}
                    </td>
                  ))}
                </tr>
              </Fragment>
            );
          })}
        </tbody>
      </table>
    </TableScroll>
  );
}

/**
 * In lower case because browsers lower the type given to `setData`, and the check of `types`
 * compares exactly.
 */
const DRAGGED = 'application/x-lumivex-column';

/** The columns as they stand, with who has answered first and when last until the person moves them. */
function useLeaves({ rows, columns, hasNames, names, view }: ResponsesTableProps): Leaf[] {
  const { t, locale } = useTranslation();
  const who: Leaf = {
    id: SUBMITTED_BY_COL_ID,
    label: t('answers.column.userFullName'),
    isEnd: false,
    filter: names && filterFieldOf(names, columnFacts(names, rows, t)),
    // The badges stand beside the name here; when there is no column of names, the submitted
    // column carries them instead, so each row shows them in one place.
    cell: (row) => (
      <>
        <span dir="auto">{nameIn(row) ?? <span className="at-none">{t('answers.anonymous')}</span>}</span>
        <VerifiedBadge row={row} t={t} />
        <TestBadge row={row} t={t} />
      </>
    ),
  };
  const answered = columns.map(
    ({ field, meta }): Leaf => ({
      id: field.name,
      label: meta.label,
      isEnd: meta.numeric,
      filter: filterFieldOf(field, meta),
      cell: (row) => <Cell value={answerIn(row, field)} renderType={field.renderType} />,
    }),
  );
  const when: Leaf = {
    id: SUBMITTED_COL_ID,
    label: t('answers.column.submitted'),
    isEnd: true,
    cell: (row) => (
      <>
        {!hasNames && <VerifiedBadge row={row} t={t} />}
        {!hasNames && <TestBadge row={row} t={t} />}
        <time title={formatDateTime(row.submittedAt, locale)}>{whenOf(row.submittedAt, locale).when}</time>
      </>
    ),
  };
  const leaves = [...(hasNames ? [who] : []), ...answered, when];
  // A column that the kept order doesn't know goes behind the known ones. With an order of b, a
  // and the columns a, b, c, submitted, the places are 1, 0, 2, 2, and as the sort is stable, c
  // stays before submitted.
  const placeOf = ({ id }: Leaf): number => {
    const place = view.order.indexOf(id);
    return place === -1 ? view.order.length : place;
  };
  return view.order.length ? leaves.toSorted((a, b) => placeOf(a) - placeOf(b)) : leaves;
}
