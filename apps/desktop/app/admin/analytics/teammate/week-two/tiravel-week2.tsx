// Whether people who begin with the teammate come back to it in their second week.
import type { ReactNode } from 'react';
import type { TeammateWeek2 } from '#shared/service/admin/analytics/teammate-week2.ts';
import { TableScroll } from '../../../../core/kit/table/table-scroll.tsx';
import { Card } from '../../sheet/figures.tsx';
import { fmtInt, shortDay } from '../../sheet/numbers.ts';
import { ChosenCountry, PeopleControl } from '../../sheet/range-controls.tsx';
import { kOfN, pct } from '../../sheet/rates.ts';
import { useFigures } from '../../sheet/read-figures.ts';
import { Sheet } from '../../sheet/sheet.tsx';
import { useSheetAddress } from '../../sheet/sheet-address.ts';
import { StepRows } from '../../sheet/step-rows.tsx';
import { Track } from '../../sheet/track.tsx';
import { StepLabel } from '../usage/step.tsx';
import '../usage/usage.css';
import { cohortRows, latestChange, stepRows } from './week2-rows.ts';

/**
 * One address gives the query for the figures and is handed to both controls. The lede and the
 * cards are functions of the answer that Sheet is given, so neither has to deal with an answer
 * that isn't there yet.
 */
export function SysAdminTiravelWeek2(): ReactNode {
  const address = useSheetAddress();
  const figures = useFigures('analytics/teammate-week2', address.query);
  const controls = (
    <>
      <PeopleControl {...address} />
      <ChosenCountry {...address} />
    </>
  );
  // In the step rows, `...label` gathers whatever isn't named before it: label, note and
  // isBiggest. A field added to Week2Step would therefore reach StepLabel too, unless it is taken
  // out by name. `lines` holds null where a step has no drop or nobody left out.
  return (
    <Sheet question="Do new people come back in week 2?" figures={figures} controls={controls} lede={lede}>
      {(answer) => (
        <>
          <Card
            title="The way to week 2"
            subtitle="Everybody who signed in during the last 12 weeks."
            wide
            index={1}
          >
            <StepRows
              rows={stepRows(answer).map(({ key, people, share, width, drop, outside, ...label }) => ({
                key,
                label: <StepLabel {...label} />,
                value: fmtInt(people),
                caption: share,
                filled: width,
                lines: [drop, outside],
              }))}
            />
          </Card>
          <Card
            title="Week by week"
            subtitle="By the week in which they began (Monday, UTC). Week 2 is days 7–13 after their own start."
            pad={false}
            wide
            index={2}
          >
            <CohortTable answer={answer} />
          </Card>
        </>
      )}
    </Sheet>
  );
}

/**
 * Joins the result of the latest finished week to its change from the week before. latestChange
 * gives its text without a full stop, so both returns add it.
 */
export function lede(answer: TeammateWeek2): string {
  const { latest } = answer.headline;
  const { text } = latestChange(answer);
  // The same test as in latestChange, whose text then says that no week has finished and is the
  // whole sentence. A rate of 0 is a real result and goes on to the full sentence; only null stops
  // here.
  if (!latest || latest.rate === null) return `${text}.`;
  return `${pct(latest.rate)} of those who began in the week of ${shortDay(latest.week)} came back (${kOfN(latest.returned, latest.of)}). ${text}.`;
}

/**
 * cohortRows has already put the words, the widths and the order in place; only the two plain
 * counts are formatted here. `rate` is text by now, perhaps "waiting" or a dash, which is why the
 * Track takes the separate number `width`.
 */
function CohortTable({ answer }: { answer: TeammateWeek2 }): ReactNode {
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">Began</th>
            <th scope="col">Came back</th>
            <th scope="col" data-numeric>
              Signed in
            </th>
            <th scope="col" data-numeric>
              Installs
            </th>
            <th scope="col">Days with a search, week 1 → 2</th>
          </tr>
        </thead>
        <tbody>
          {cohortRows(answer).map(({ key, state, label, rate, width, detail, signedIn, installs, days }) => (
            <tr key={key} data-state={state}>
              <th scope="row">{label}</th>
              <td>
                <span className="tu-back">
                  <b>{rate}</b>
                  <Track filled={width} height={6} />
                </span>
                <small>{detail}</small>
              </td>
              <td data-numeric>{fmtInt(signedIn)}</td>
              <td data-numeric>{fmtInt(installs)}</td>
              <td>{days}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}
