// What the service has learnt from generations: how clean pages are, what is asked for, and how much of it people keep.
import type { ReactNode } from 'react';
import type { DataQuality } from '#shared/service/admin/analytics/data-quality.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { Card, Column } from '../sheet/figures.tsx';
import { fmtInt } from '../sheet/numbers.ts';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { pct, rangeLabel } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { SheetControls } from '../sheet/sheet-controls.tsx';
import './data-quality.css';
import { DemandPanel } from './demand-panel.tsx';
import { EditSurvivalPanel } from './edit-survival-panel.tsx';
import { FixClassBadge, ResultChip } from './pieces.tsx';
import { QualityTrend } from './quality-trend.tsx';
import { fmtRelative } from './relative-time.ts';
import { RepairScorecard } from './repair-scorecard.tsx';

/**
 * The address holds the chosen range and filters, its query decides what is read, and the answer
 * fills the cards. The controls are made outside the sheet's child function, so they exist before
 * there is an answer, with `countries` undefined until then. Each panel whose figures may be
 * withheld also gets `kAnon`, since an empty list alone doesn't say whether nothing was made or
 * too few workspaces made it. The evaluations run on examples of our own and need none.
 */
export function SysAdminData(): ReactNode {
  const address = useSheetAddress();
  const figures = useFigures('analytics/data-quality', address.query);
  const controls = <SheetControls address={address} countries={figures.answer?.countries} />;
  // `lede` is handed over as a function, not as text, because it can only be worded from an
  // answer.
  return (
    <Sheet question="How good is what the AI makes?" figures={figures} controls={controls} lede={lede}>
      {({ kAnon, trend, scorecard, demand, editSurvival, evaluations }) => (
        <>
          <Card title="Quality, day by day" wide index={1}>
            <QualityTrend series={trend} kAnon={kAnon} />
          </Card>
          <Card title="Repairs" subtitle="By call, model and prompt version." pad={false} wide index={2}>
            <RepairScorecard rows={scorecard} kAnon={kAnon} />
          </Card>
          <Card title="What is asked for" index={3}>
            <DemandPanel data={demand} kAnon={kAnon} />
          </Card>
          <Column>
            <Card title="What is left of it" index={4}>
              <EditSurvivalPanel data={editSurvival} kAnon={kAnon} />
            </Card>
            <Card title="Evaluations" subtitle="Examples of our own, each night." pad={false} index={5}>
              <Evaluations evaluations={evaluations} />
            </Card>
          </Column>
          <small>
            <PeopleNote people={address.people} /> Nothing is shown that fewer than{' '}
            {kAnon?.kAnonMinWorkspaces ?? 'some'} workspaces have made.
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * One sentence that sums up the range. The part on what people have kept is added only if there is
 * a figure for it.
 */
export function lede({ kAnon, trend, editSurvival, window }: DataQuality): string {
  const made = trend.reduce((sum, { generations }) => sum + generations, 0);
  // Leaves before the division below, which would otherwise be 0 by 0 and have no share to tell.
  if (made === 0) return `There is too little to tell in ${rangeLabel(window.days)}.`;
  // Days are weighted by what was made on them. With 10 pages at 0.9 and 90 at 0.5 this is 9 + 45
  // = 54 clean pages of 100, so 54%; the plain mean of the two days would claim 70%.
  const clean = trend.reduce((sum, { generations, cleanRate }) => sum + generations * (cleanRate ?? 0), 0);
  // Days of which too few people have made something are withheld.
  const pages = kAnon && made < kAnon.totalCaptured ? 'pages that can be told of' : 'pages';
  const arrived = `Of ${fmtInt(made)} ${pages} in ${rangeLabel(window.days)}, ${pct(clean / made)} arrived clean`;
  const left = editSurvival?.meanSurvivalRatio;
  // Asks for the type, not for truth, so that a ratio of 0 is still told as nothing kept. Null, or
  // no survival data whatever, ends the sentence after the clean share.
  return typeof left === 'number'
    ? `${arrived}, and people have kept ${pct(left)} of what was in them.`
    : `${arrived}.`;
}

/**
 * A table of evaluations in the order in which they came.
 */
function Evaluations({ evaluations }: Pick<DataQuality, 'evaluations'>): ReactNode {
  if (evaluations.length === 0) return <p className="sh-empty dq-padded">There was none in this range.</p>;
  // The same example can come up on several nights, so its name alone can't be the key of a row;
  // the time is added to it. A row without a repair class gets a dash.
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">Example</th>
            <th scope="col">Result</th>
            <th scope="col">Repaired</th>
            <th scope="col" data-numeric>
              When
            </th>
          </tr>
        </thead>
        <tbody>
          {evaluations.map(({ name, at, passed, errored, fixClass }) => (
            <tr key={`${name} ${at}`}>
              <th scope="row">{name}</th>
              <td>
                <ResultChip passed={passed} errored={errored} />
              </td>
              <td>{fixClass ? <FixClassBadge fixClass={fixClass} /> : '—'}</td>
              <td data-numeric>{fmtRelative(at)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}
