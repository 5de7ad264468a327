// What the staff's sheets of figures are drawn of.
import { type ReactNode, useState } from 'react';
import type { People } from '#shared/service/admin/analytics/window.ts';
import { DeltaLine } from '../admin/analytics/sheet/delta-line.tsx';
import { Card, Column, Kpi, Stat, Tile, Tiles } from '../admin/analytics/sheet/figures.tsx';
import { Freshness } from '../admin/analytics/sheet/freshness.tsx';
import { HeatmapGrid } from '../admin/analytics/sheet/heatmap-grid.tsx';
import { MiniBars } from '../admin/analytics/sheet/mini-bars.tsx';
import { ChosenCountry, PeopleNote, RangeControls } from '../admin/analytics/sheet/range-controls.tsx';
import { ShareBar } from '../admin/analytics/sheet/share-bar.tsx';
import { Sheet } from '../admin/analytics/sheet/sheet.tsx';
import { StepFunnel } from '../admin/analytics/sheet/step-funnel.tsx';
import { PendingTag } from '../admin/analytics/sheet/step-rows.tsx';
import { WindowControl } from '../admin/analytics/sheet/window-control.tsx';

/**
 * The shape of a load that ended well: an answer, no failure, nothing under way. The answer holds
 * only the window, because the figures in the tiles and cards are written out by hand. The window
 * runs from the start of 1 March to noon on 30 March, which touches 30 days in UTC, and it stays
 * so whatever the controls say.
 */
const FIGURES = {
  answer: { window: { days: 30, since: '2026-03-01T00:00:00Z', until: '2026-03-30T12:00:00Z' } },
  failure: null,
  isBusy: false,
  // Asking again changes nothing, so the sheet keeps the same answer.
  again: () => {},
};
/**
 * The values needn't fall from step to step: 640, 412 and 96 go down, then 260 is more than the
 * step before it. That last step has a divider. The second has a note, so the funnel is seen with
 * and without both.
 */
const STEPS = [
  { key: 'a', label: 'Sent a message', value: 640 },
  { key: 'b', label: 'Got a file, picture or page', value: 412, note: 'new' },
  { key: 'c', label: 'Saved it to their files', value: 96 },
  { key: 'd', label: 'Came back', value: 260, divider: 'Within a week' },
];
/**
 * The rows try the edges: a label too long for its place, a row without `extra`, and a count of 1
 * beside one of 340, which is about 0.3 percent of it.
 */
const KINDS = [
  { key: 'deck', label: 'Decks', n: 340, extra: '120 people' },
  { key: 'page', label: 'Pages with a name that is far too long for its place', n: 210 },
  { key: 'quiz', label: 'Quizzes', n: 1 },
];
/**
 * These are counts and not percentages. They add up to 78, so “Sent” is 61 of 78, or about 78
 * percent.
 */
const PARTS = [
  { key: 'sent', label: 'Sent', value: 61, color: 'var(--ds-ink)' },
  { key: 'declined', label: 'Declined', value: 12, color: 'var(--ds-warn)' },
  { key: 'open', label: 'Still open', value: 5, color: 'var(--ds-ink-3)' },
];
/**
 * Cells belong to the columns by position, so each row needs four, as many as the headings given
 * to the grid. A `null` holds the place of a week without a figure: the third row has 100 and 20,
 * then two empty places.
 */
const WEEKS = [
  { key: '1', label: 'Week of 2 Mar', sub: '120 people', cells: [100, 44, 31, 26], running: 1 },
  { key: '2', label: 'Week of 9 Mar', sub: '98 people', cells: [100, 51, 12, null], running: 1 },
  { key: '3', label: 'Week of 16 Mar', sub: '140 people', cells: [100, 20, null, null], running: 1 },
];

export function SheetPieces(): ReactNode {
  // Both the range controls and the window control on the funnel's card read and set this, so a
  // change in one shows in the other. It starts at 30 to agree with the window in `FIGURES`.
  const [days, setDays] = useState(30);
  // The range controls set it, and the note under the funnel's title follows.
  const [people, setPeople] = useState<People>('real');
  // The country is fixed and `pickCountry` does nothing, so it stays chosen when pressed.
  const controls = (
    <>
      <RangeControls days={days} setDays={setDays} people={people} setPeople={setPeople} />
      <ChosenCountry country="SE" pickCountry={() => {}} />
    </>
  );
  // The lede and the body are functions, so the sheet calls them itself; here neither reads an
  // argument. The last line shows three ages: 4 seconds, 90 seconds, which is a minute and a half,
  // and none at all.
  return (
    <Sheet
      question="Do people keep what they make?"
      figures={FIGURES}
      controls={controls}
      lede={() => 'One in seven keeps what chat has made, about as many as before.'}
    >
      {() => (
        <>
          <Tiles>
            <Tile label="Here now" value="38" sub="people" pulse approx="Counted by visits" />
            <Tile label="Sites" value="1,204" sub="with a visit in this range" accent="var(--ds-warn)" />
            <Kpi
              label="Finished"
              value="61%"
              sub="of 412 runs"
              delta={
                <DeltaLine
                  delta={{ kind: 'change', direction: 'up', label: '+4%', now: '61%', before: '57%' }}
                />
              }
            />
            <Kpi
              label="Runs an hour"
              value="—"
              delta={<DeltaLine delta={{ kind: 'none', reason: 'no runs on this version yet' }} />}
            />
          </Tiles>
          <Card
            title="From a message to a file"
            subtitle={<PeopleNote people={people} />}
            actions={<WindowControl days={days} setDays={setDays} />}
          >
            <StepFunnel steps={STEPS} />
          </Card>
          <Column>
            <Card title="What was made" actions={<PendingTag />}>
              <MiniBars rows={KINDS} />
            </Card>
            <Card title="What became of asks">
              <ShareBar label="What became of asks" parts={PARTS} />
              <Stat value="14" label="files reported wrong" sub="by 9 people" />
            </Card>
          </Column>
          <Card title="Weekly cohorts" wide>
            <HeatmapGrid rowHeader="Started" columns={['Week 0', 'Week 1', 'Week 2', 'Week 3']} rows={WEEKS} />
          </Card>
          <p>
            <Freshness ageMs={4000} stale={false} /> <Freshness ageMs={90_000} stale={false} />{' '}
            <Freshness ageMs={null} stale={false} />
          </p>
        </>
      )}
    </Sheet>
  );
}
