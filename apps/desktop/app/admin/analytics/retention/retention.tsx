// Who comes back, and where the others are lost.
import type { ReactNode } from 'react';
import type {
  ExperimentList,
  LeakList,
  RetentionCohorts,
  RetentionCurves,
} from '#shared/service/admin/analytics/retention.ts';
import { StatTile } from '../../kit/pieces.tsx';
import { Card, Tiles } from '../sheet/figures.tsx';
import { ChosenCountry, PeopleNote, RangeControls } from '../sheet/range-controls.tsx';
import { kOfN } from '../sheet/rates.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { Experiments } from './experiments.tsx';
import { Leaks } from './leaks.tsx';
import { Rate, RateRows } from './rate.tsx';
import './retention.css';
import { Loaded, Section } from './section.tsx';
import { DayOne, whoComesBack } from './takeaways.tsx';
import { CohortTriangle } from './triangle.tsx';
import { useEndpoint } from './use-endpoint.ts';
import { WeightedCurve } from './weighted-curve.tsx';

/**
 * Days that get a large tile in Curve; the rows below the tiles show the other days as well. A day
 * that the answer lacks gets no tile.
 */
const TOLD_APART = [1, 7, 30];

/**
 * Asks four endpoints with the same query and hands each answer to its own section. Nothing waits
 * for all four: Loaded shows a section's figures, its wait or its failure by itself, so one slow
 * or failed request leaves the others readable.
 */
export function SysAdminRetention(): ReactNode {
  const address = useSheetAddress();
  // Pending cuts the prefix /api/v1/sys-admin off this URL before showing it, so a change of the
  // prefix here needs the same change there.
  const url = (name: string): string => `/api/v1/sys-admin/retention/${name}?${address.query}`;
  const curves = useEndpoint<RetentionCurves>(url('curves'));
  const cohorts = useEndpoint<RetentionCohorts>(url('cohorts'));
  const experiments = useEndpoint<ExperimentList>(url('experiments'));
  const leaks = useEndpoint<LeakList>(url('leaks'));
  // useEndpoint keeps the last good answer even after a failure, so data alone doesn't tell how
  // the request went. Taking it only when ready or loading drops the lede and the window after a
  // timeout or an error, just as Loaded then replaces the curves with Pending. On the first load
  // it is still undefined.
  const known = curves.state === 'ready' || curves.state === 'loading' ? curves.data : undefined;
  const figures = {
    // Each section says for itself how it stands.
    answer: { window: known?.window },
    failure: null,
    isBusy: false,
    // Asks all four again, also those that are ready; the Retry button in Pending repeats just its
    // own request.
    again: () => [curves, cohorts, experiments, leaks].map(({ retry }) => retry()),
  };
  const controls = (
    <>
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  // The lede is a function only once known is there, so whoComesBack isn't called without an
  // answer.
  return (
    <Sheet
      question="Do people come back?"
      figures={figures}
      controls={controls}
      lede={known && (() => whoComesBack(known.overall))}
    >
      {() => (
        <>
          <Section
            number={1}
            title="After signing up"
            question="How many of those who sign up are there again so many days later?"
          >
            <Loaded from={curves}>{({ overall }) => <Curve overall={overall} />}</Loaded>
          </Section>
          <Section
            number={2}
            title="Week by week"
            question="Do those who sign up now stay longer than those before them?"
            right={<small>last 12 weeks</small>}
          >
            <Loaded from={cohorts}>
              {(data) => (
                <>
                  <Card
                    title="Weekly cohorts"
                    subtitle="Who signed up in the same week, and was there again in the weeks after it. Outlined weeks aren’t over yet."
                  >
                    <CohortTriangle {...data} />
                  </Card>
                  <WeightedCurve of={data} />
                </>
              )}
            </Loaded>
          </Section>
          <Section
            number={3}
            title="Experiments"
            question="Does a change make people come back more often? Judged by the week after they first had to wait for the AI in this range."
          >
            <Loaded from={experiments}>
              {(data) => (
                <Card>
                  <Experiments {...data} />
                </Card>
              )}
            </Loaded>
          </Section>
          <Section number={4} title="Leaks" question="Where are most people lost on their way to staying?">
            <Loaded from={leaks}>
              {(data) => (
                <div className="sh-cards">
                  <Leaks {...data} />
                </div>
              )}
            </Loaded>
          </Section>
          <small>
            <PeopleNote people={address.people} /> Only people who have had the time to come back are judged.
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * Shows the same points twice: chosen days as tiles, then all of them as rows with DayOne's
 * sentence below. Day 0 is the signup day itself, so its row has its own label and isFirst.
 */
function Curve({ overall }: Pick<RetentionCurves, 'overall'>): ReactNode {
  const tiles = overall.filter(({ day }) => TOLD_APART.includes(day));
  return (
    <>
      <Tiles>
        {tiles.map(({ day, retentionPct, retained, eligible }) => (
          <StatTile
            key={day}
            label={`Day ${day}`}
            value={<Rate size="large" rate={retentionPct} n={eligible} retained={retained} />}
            sub={`${kOfN(retained, eligible)} people`}
          />
        ))}
      </Tiles>
      <Card>
        <RateRows
          rows={overall.map(({ day, retentionPct, retained, eligible }) => ({
            key: `${day}`,
            label: day === 0 ? 'The day they signed up' : `Day ${day}`,
            rate: retentionPct,
            retained,
            n: eligible,
            isFirst: day === 0,
          }))}
        />
        <DayOne overall={overall} />
      </Card>
    </>
  );
}
