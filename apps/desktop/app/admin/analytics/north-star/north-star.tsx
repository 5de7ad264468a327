// Whether those who sign up come to live with the program, release by release.
import type { ReactNode } from 'react';
import type { Deploy, NorthStar } from '#shared/service/admin/analytics/north-star.ts';
import type { Measured } from '#shared/service/admin/analytics/window.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { clearlyLarger } from '../sheet/chance.ts';
import { DeltaLine } from '../sheet/delta-line.tsx';
import { Card, Kpi } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt, plural, shortDay } from '../sheet/numbers.ts';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { kOfN, rate } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { Tag } from '../sheet/step-rows.tsx';
import { deployDelta, MIN_BASE, returnOf } from './deploy-delta.ts';

/**
 * Used for the tiles and the table heads alike, so a step has the same name in both.
 */
const STEP_LABEL = {
  made: 'Made something',
  returned_to_it: 'Worked on it again',
  shared: 'Shared it',
  answered: 'Got an answer',
};
const stepLabel = (step: string): string => labelFor(STEP_LABEL, step);

/**
 * One answer feeds both the sentence and the cards. The query is empty, as this sheet offers
 * nothing to choose.
 */
export function SysAdminNorthStar(): ReactNode {
  const figures = useFigures('analytics/north-star', '');
  return (
    <Sheet question="Do new people come to live with it?" figures={figures} lede={lede}>
      {(answer) => <Cards {...answer} />}
    </Sheet>
  );
}

/** Of the newest release of which enough accounts are old enough for the last step. */
export function lede({ steps, deploys }: NorthStar): string {
  // Without any steps this is undefined, and the early return below covers that case too, so
  // `steps[0]` exists after it.
  const last = steps.at(-1);
  // `deploys` runs from the newest to the oldest, so `find` stops at the newest release that
  // qualifies. A release without the step counts as 0 accounts.
  const measured = last && deploys.find((deploy) => (deploy.steps[last.key]?.eligible ?? 0) >= MIN_BASE);
  if (!measured) return 'Too few accounts are old enough yet to tell.';
  const first = steps[0]!.key;
  const [made, answered] = [first, last.key].map((key) => {
    const { eligible, returned } = measuredOf(measured, key);
    return rate(returned, eligible).pct ?? 'none';
  });
  // The wording is fixed: it takes the first step for making something within a day and the last
  // for an answer within two weeks. If the steps or their ages change, this sentence has to change
  // with them.
  const said = `Of those who signed up on ${measured.version}, ${made} made something within a day, and ${answered} had an answer from somebody else within two weeks.`;
  const [newest] = deploys;
  // The newest release may be too young for the last step and still have enough accounts for the
  // first. `newest` exists, because `measured` was found in the same list.
  const own = measuredOf(newest!, first);
  // Compares the objects themselves: if the newest release is the measured one, there is nothing
  // to set beside it.
  if (newest === measured || own.eligible < MIN_BASE) return said;
  // The order of the arguments decides the words: "one" is the newest release, so swapping them
  // would turn "more" into "fewer".
  const larger = clearlyLarger(own, measuredOf(measured, first));
  const change = larger === null ? 'no clear change' : larger === 'one' ? 'clearly more' : 'clearly fewer';
  return `${said} On the newest release, ${rate(own.returned, own.eligible).pct} made something within a day: ${change}.`;
}

/**
 * Renames `reached` to `returned`, the shape in which `clearlyLarger` is given its figures. A step
 * that the release lacks becomes 0 of 0.
 */
function measuredOf({ steps }: Deploy, step: string): Measured {
  const { eligible = 0, reached = 0 } = steps[step] ?? {};
  return { eligible, returned: reached };
}

/**
 * The tiles set the newest release beside the one just before it, while the table shows all of
 * them. With no release at all the tiles are still drawn, with a dash for the value and the reason
 * from `deployDelta`.
 */
function Cards({ steps, deploys }: NorthStar): ReactNode {
  const [current, previous] = deploys;
  const back = returnOf(current);
  return (
    <>
      <div className="sh-tiles">
        {steps.map(({ key, minAgeDays }) => {
          const { eligible = 0, reached = 0 } = current?.steps[key] ?? {};
          const { pct, kOfN: measured } = rate(reached, eligible);
          return (
            <Kpi
              key={key}
              label={stepLabel(key)}
              value={pct ?? '—'}
              sub={`${pct === null ? 'nobody measured' : measured}, within ${plural(minAgeDays, 'day', 'days')}`}
              delta={<DeltaLine delta={deployDelta(key, minAgeDays, current, previous)} />}
            />
          );
        })}
        <Kpi label="Came back" value={back.pct ?? '—'} sub={back.text} />
      </div>
      <Card
        title="By release"
        subtitle="The accounts that began while each was the newest. An account counts for a step once it is old enough for it. Coming back means on three or more later days."
        pad={false}
        wide
        index={1}
      >
        <DeployTable steps={steps} deploys={deploys} />
      </Card>
      <small>
        <PeopleNote people="real" />
      </small>
    </>
  );
}

/**
 * The columns come from `steps` and not from what a release has recorded, so each row has a cell
 * under every head even where a step is missing from it.
 */
function DeployTable({ steps, deploys }: NorthStar): ReactNode {
  if (deploys.length === 0) return <p className="sh-empty">No release is on record yet.</p>;
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">Release</th>
            <th scope="col" data-numeric>
              Sign-ups
            </th>
            {steps.map(({ key }) => (
              <th key={key} scope="col" data-numeric>
                {stepLabel(key)}
              </th>
            ))}
            <th scope="col" data-numeric>
              Came back
            </th>
          </tr>
        </thead>
        <tbody>
          {deploys.map((deploy, index) => (
            <tr key={deploy.version}>
              <th scope="row">
                {deploy.version} {index === 0 && <Tag>current</Tag>}
                <small>since {shortDay(deploy.firstAt)}</small>
              </th>
              <td data-numeric>{fmtInt(deploy.signups)}</td>
              {steps.map(({ key }) => {
                const { eligible = 0, reached = 0 } = deploy.steps[key] ?? {};
                return <Share key={key} part={reached} whole={eligible} />;
              })}
              <BackShare {...deploy} />
            </tr>
          ))}
        </tbody>
      </table>
    </TableScroll>
  );
}

/** Rated as above: not of a few. */
const BackShare = (deploy: Deploy): ReactNode => (
  <Share part={deploy.back3} whole={deploy.back3Base} pct={returnOf(deploy).pct} />
);

interface ShareProps {
  part: number;
  whole: number;
  /** Null where there are too few for one. */
  pct?: string | null;
}

/**
 * The default for `pct` applies only to `undefined`. `BackShare` passes null when the base is
 * below 20, and null stays null: 3 of 19 shows a dash with "3 of 19" below it, not a percentage.
 * With a base of 0 the small text is "not yet".
 */
function Share({ part, whole, pct = rate(part, whole).pct }: ShareProps): ReactNode {
  return (
    <td data-numeric>
      {pct ?? '—'}
      <small>{whole > 0 ? kOfN(part, whole) : 'not yet'}</small>
    </td>
  );
}
