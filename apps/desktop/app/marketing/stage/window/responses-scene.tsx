// What people have answered, in a table that can be narrowed down.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import type { StageState } from '../steps.ts';
import { Rail, TopBar } from './bars.tsx';

/**
 * Draws the collected answers as a table with a row of filters above it. Head, rows and filters
 * come from the state, as does the chosen filter, so narrowing down happens anew at each draw and
 * changes no stored rows.
 */
export function ResponsesScene({ t, st }: { t: Translate; st: StageState }): ReactNode {
  // Without responses the lists are empty, and the scene shows its heading over an empty table.
  const { head = [], rows = [], filters = [] } = st.responses ?? {};
  // `includes` compares whole cells: 'Yes' keeps the row 'A', 'Yes' but drops 'B', 'Yes, later'.
  // The first cell is the row's key, so it must differ between rows.
  const shown = st.filter ? rows.filter((row) => row.includes(st.filter!)) : rows;
  return (
    <>
      <TopBar t={t} crumbs={[t('nav.data'), t('drive.responses')]} />
      <Rail t={t} place="data" />
      <div className="stg-room">
        <h3>{t('drive.responses')}</h3>
        <p className="stg-filters">
          {filters.map((filter) => (
            <span key={filter} data-at={`filter:${filter}`} data-on={st.filter === filter || undefined}>
              {filter}
            </span>
          ))}
        </p>
        <table className="stg-answers">
          <thead>
            <tr>
              {head.map((name) => (
                <th key={name}>{name}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {shown.map((row) => (
              <tr key={row[0]}>
                {row.map((text, column) => (
                  <td key={column}>{text}</td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </>
  );
}
