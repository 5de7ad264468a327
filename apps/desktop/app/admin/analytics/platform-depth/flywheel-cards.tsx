// The cards of the flywheel. What the service couldn't work out says so in its place.
import type { ReactNode } from 'react';
import {
  type Collection,
  FLYWHEEL_STAGES,
  type Flywheel,
  type Submissions,
} from '#shared/service/admin/analytics/platform-depth.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { Card, Kpi, Tiles } from '../sheet/figures.tsx';
import { fmtInt, plural } from '../sheet/numbers.ts';
import { kOfN } from '../sheet/rates.ts';
import type { CheckedFlywheel } from './flywheel.ts';
import { Degraded, MissingStage, UnknownStageKeys } from './notes.tsx';
import { fmtPct } from './rates.ts';
import { ConvStrip, convSteps, FlywheelSeries, FlywheelStages, missingStages, RatesTable } from './steps.tsx';

/**
 * Each part is drawn by itself: a field that is null gives a note in its own place and leaves the
 * other cards as they are. An empty list isn't null, so it goes to its component, which has to
 * cope with it.
 */
export function FlywheelCards({ of }: { of: CheckedFlywheel }): ReactNode {
  const { stages, submissions, series, rates, collection, unknownStageKeys, degraded } = of;
  // `isNamed` tells whether the service itself listed the field as degraded; a field can be null
  // without that. The type of `field` keeps a misspelt name from passing as "not named".
  const lacks = (field: keyof Flywheel, part: string) => (
    <Degraded part={part} isNamed={degraded.includes(field)} />
  );
  // Stages can be lacking in two ways. If the whole list is null, "stages" is looked for in
  // `degraded`; if a single rung is absent, its own name is, such as "stages.published", and the
  // rungs that are there are still drawn.
  return (
    <>
      <Card title="From rung to rung">
        <UnknownStageKeys keys={unknownStageKeys} />
        {stages ? (
          <>
            <FlywheelStages stages={stages} />
            {missingStages(stages).map((key) => (
              <MissingStage
                key={key}
                stage={key}
                label={FLYWHEEL_STAGES[key]}
                isNamed={degraded.includes(`stages.${key}`)}
              />
            ))}
            {/* With a rung that isn't drawn, the rates would be from another one than they say. */}
            {unknownStageKeys.length === 0 && <ConvStrip steps={convSteps(stages)} />}
          </>
        ) : (
          lacks('stages', 'The funnel')
        )}
      </Card>
      <Card title="Day by day">
        {series ? <FlywheelSeries days={series} /> : lacks('series', 'Activity by day')}
      </Card>
      <Tiles>
        {submissions ? <SubmissionTiles of={submissions} /> : lacks('submissions', 'The count of submissions')}
        {collection ? (
          <CollectionTile of={collection} />
        ) : (
          lacks('collection', 'The share of pages that collect')
        )}
      </Tiles>
      <Card title="Rates" subtitle="Each of its own unit." wide>
        <TableScroll>{rates ? <RatesTable rates={rates} /> : lacks('rates', 'The rates')}</TableScroll>
      </Card>
    </>
  );
}

/**
 * Real and test submissions keep a tile each and are not added up anywhere here.
 */
function SubmissionTiles({ of }: { of: Submissions }): ReactNode {
  return (
    <>
      <Kpi
        label="Real submissions"
        value={fmtInt(of.real)}
        sub={`on ${plural(of.realPages, 'page', 'pages')} of ${plural(of.realWorkspaces, 'workspace', 'workspaces')}; ${fmtInt(of.realWithSubmitter)} by people who were signed in`}
        active
      />
      <Kpi
        label="Test submissions"
        value={fmtInt(of.test)}
        sub={`on ${fmtInt(of.testPages)} pages, by their owners; never among the real ones`}
      />
    </>
  );
}

function CollectionTile({ of }: { of: Collection }): ReactNode {
  // The share is taken from the service and not worked out from the two counts, as it may be null
  // while both of them are numbers.
  const { publishedPages, pagesWithAtLeastOneRealSubmission: collecting, pct } = of;
  return (
    <Kpi
      label="Pages that collect"
      value={fmtPct(pct)}
      sub={`${kOfN(collecting, publishedPages)} pages published in the last 180 days had a real submission, whatever the range`}
    />
  );
}
