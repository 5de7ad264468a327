// Who gets there and who doesn't, by what their attempts have in common.
import { type ReactNode, useId } from 'react';
import {
  AUTH_DIMENSIONS,
  type AuthDimension,
  type AuthGroup,
  type SignInMode,
} from '#shared/service/admin/analytics/sign-in-flow.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { fmtNum } from '../../kit/numbers.ts';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { Card } from '../sheet/figures.tsx';
import { finishTone, rate } from '../sheet/rates.ts';
import { filledOf, Track } from '../sheet/track.tsx';
import { DIMENSION_LABEL, groupLabel } from './group-labels.ts';
import './sign-in-flow.css';

/**
 * Made once for the module, from the same list that fills the select below, so the URL state and
 * the choice share one set of dimensions.
 */
const byCodec = enumCodec(AUTH_DIMENSIONS, 'source');

/**
 * The groups of all dimensions arrive together, so another choice just picks another list with
 * groups[by] and this component asks for nothing new. The choice is held as URL state under “by”:
 * DimensionChoice sets it, and the table and its heading follow from it. An empty list gets a
 * sentence in place of a table with headings alone.
 */
export function Groups({ groups, index }: Pick<SignInMode, 'groups'> & { index: number }): ReactNode {
  const [by, setBy] = useUrlState('by', byCodec);
  return (
    <Card
      title="Who gets there"
      actions={<DimensionChoice by={by} setBy={setBy} />}
      pad={false}
      wide
      index={index}
    >
      {groups[by].length === 0 && <p className="sh-empty">Nobody has tried in this range.</p>}
      {groups[by].length > 0 && <GroupTable by={by} rows={groups[by]} />}
    </Card>
  );
}

/**
 * Holds no state of its own: the select shows `by`, and a change goes up through setBy. The cast
 * on the chosen value holds because the options are made from AUTH_DIMENSIONS and from nothing
 * else. useId ties the label to its select without a fixed id that could occur twice on a page.
 */
function DimensionChoice({ by, setBy }: { by: AuthDimension; setBy(by: AuthDimension): void }): ReactNode {
  const id = useId();
  return (
    <span className="sf-choice">
      <label htmlFor={id}>By</label>
      <select
        id={id}
        className="ds-field"
        value={by}
        onChange={({ target }) => setBy(target.value as AuthDimension)}
      >
        {AUTH_DIMENSIONS.map((dimension) => (
          <option key={dimension} value={dimension}>
            {DIMENSION_LABEL[dimension]}
          </option>
        ))}
      </select>
    </span>
  );
}

/**
 * The rows stay in the order in which they are given. Their key is also the React key, so it may
 * occur once per dimension.
 */
function GroupTable({ by, rows }: { by: AuthDimension; rows: readonly AuthGroup[] }): ReactNode {
  // The bars compare each row with the busiest one, not with the sum. With 40 and 10 attempts
  // `most` is 40, so the second bar stands for 10 out of 40, not 10 out of 50. The 0 is what an
  // empty list gives.
  const most = rows.reduce((top, { attempts }) => Math.max(top, attempts), 0);
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">{DIMENSION_LABEL[by]}</th>
            <th scope="col" data-numeric>
              Attempts
            </th>
            <th scope="col" className="sf-bar">
              <span className="ds-hidden-text">Compared</span>
            </th>
            <th scope="col" data-numeric>
              Finished
            </th>
          </tr>
        </thead>
        <tbody>
          {rows.map(({ key, attempts, completed }) => {
            // The share is of this row's own attempts: 10 finished out of 40 is a quarter, however
            // many attempts the other rows have. The number picks the colour, the text is what is
            // shown.
            const { value, pct } = rate(completed, attempts);
            return (
              <tr key={key}>
                <th scope="row">{groupLabel(by, key)}</th>
                <td data-numeric>{fmtNum(attempts)}</td>
                <td className="sf-bar">
                  <Track filled={filledOf(attempts, most, 2)} />
                </td>
                <td data-numeric>
                  <b style={{ color: finishTone(value) }}>{pct}</b>{' '}
                  <small>
                    {fmtNum(completed)} of {fmtNum(attempts)}
                  </small>
                </td>
              </tr>
            );
          })}
        </tbody>
      </table>
    </TableScroll>
  );
}
