// Who makes video explainers, and what becomes of them.
import type { ReactNode } from 'react';
import type { ExplainerStats } from '#shared/service/admin/analytics/explainers.ts';
import { CountryBreakdown, type CountryColumn } from '../../countries/breakdown.tsx';
import { Segmented } from '../../kit/segmented.tsx';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { Card, Tile, Tiles } from '../sheet/figures.tsx';
import { fmtInt, fmtUsd } from '../sheet/numbers.ts';
import { ChosenCountry, PeopleNote, RangeControls } from '../sheet/range-controls.tsx';
import { rate } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { rise } from '../sheet/rise.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { type SheetAddress, useSheetAddress } from '../sheet/sheet-address.ts';
import { StepFunnel } from '../sheet/step-funnel.tsx';
import { PendingTag, StepRows } from '../sheet/step-rows.tsx';
import { filledOf } from '../sheet/track.tsx';
import { explainerFunnel, explainerLede, explainerOutcomes } from './explainer-figures.ts';
import { Plays } from './plays.tsx';
import { UnitCosts } from './unit-costs.tsx';

/**
 * The ids are kept as literals, as the type of a tab is derived from them.
 */
const EXPLAINER_TABS = [
  { id: 'overview', label: 'Overview' },
  { id: 'cost', label: 'Cost' },
  { id: 'plays', label: 'Plays' },
] as const;
type Tab = (typeof EXPLAINER_TABS)[number]['id'];
/**
 * The ids are written out again here, so a new tab has to be added in both places, and needs a
 * branch of its own in the sheet.
 */
const tabCodec = enumCodec<Tab>(['overview', 'cost', 'plays'], 'overview');

/**
 * All tabs draw from one answer, fetched by the query of the address; the tab itself isn't handed
 * to useFigures. Only the cards of the chosen tab are mounted, while the note about people stands
 * below each of them.
 */
export function SysAdminExplainers(): ReactNode {
  const address = useSheetAddress();
  const [tab, setTab] = useUrlState('view', tabCodec);
  const figures = useFigures('analytics/explainers', address.query);
  // The controls are made apart from the answer, so they don't depend on its arrival.
  const controls = (
    <>
      <Segmented label="View" value={tab} options={EXPLAINER_TABS} onChange={setTab} />
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  return (
    <Sheet
      question="What becomes of video explainers?"
      figures={figures}
      controls={controls}
      lede={explainerLede}
    >
      {(answer) => (
        <>
          {tab === 'overview' && <Overview answer={answer} address={address} />}
          {tab === 'cost' && (
            <>
              <Costs {...answer} />
              <UnitCosts {...answer.unitCost} />
            </>
          )}
          {tab === 'plays' && <Plays {...answer.plays} />}
          <small>
            <PeopleNote people={address.people} />
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * The cards are numbered 0 and 1, and the countries go on with 2 in their own component; a card
 * put in between shifts these. The chosen country and the way to change it come from the same
 * address that gives the query.
 */
function Overview({ answer, address }: { answer: ExplainerStats; address: SheetAddress }): ReactNode {
  return (
    <>
      <Card title="How far people get" index={0}>
        <StepFunnel steps={explainerFunnel(answer)} empty="Nobody has started one in this range." />
      </Card>
      <Card title="What people do with it" subtitle="Of those who got one made." index={1}>
        <Outcomes answer={answer} />
      </Card>
      <ByCountry answer={answer} country={address.country} onPick={address.pickCountry} />
    </>
  );
}

/**
 * Re-voicing has a tile of its own and is not in "All cost". The sentence at the top adds the two,
 * so with 4 and 0.5 it says $4.50 where this tile says $4.00.
 */
function Costs({ headline, unitCost }: ExplainerStats): ReactNode {
  const { explainers, finished, costUsd, revoiceUsd } = headline;
  // The share is of all that were started, such as 8 of 12. It may be missing, and then a dash
  // stands in its place.
  const { pct, kOfN } = rate(finished, explainers);
  return (
    <Tiles>
      <Tile label="Finished" value={pct ?? '—'} sub={kOfN} />
      <Tile label="One costs" value={fmtUsd(unitCost.all.mean)} sub="on average, when it gets finished" />
      <Tile label="All cost" value={fmtUsd(costUsd)} sub="also those that nobody got" />
      <Tile label="Re-voicing" value={fmtUsd(revoiceUsd)} sub="after a line was changed" />
    </Tiles>
  );
}

/**
 * Turns each outcome into a row with its share as the value, the two counts as the caption and a
 * bar, all three against the outcome's own base. So 2 insertions in a sample of 5 are 40%, even if
 * 8 were finished.
 */
function Outcomes({ answer }: { answer: ExplainerStats }): ReactNode {
  const rows = explainerOutcomes(answer).map(({ key, label, value, of, pending }) => {
    // Null means unknown and has to be caught before a share is worked out. A zero goes on and is
    // shown as a real figure. The tag stands only where the service may not record it yet;
    // otherwise it is a dash, and the bar stays empty in both cases.
    if (value === null) return { key, label, value: pending ? <PendingTag /> : '—', filled: 0 };
    const { pct, kOfN } = rate(value, of);
    return { key, label, value: pct ?? '—', caption: kOfN, filled: filledOf(value, of, 1) };
  });
  return <StepRows rows={rows} />;
}

/**
 * The answer may come without countries, so the missing case is taken off before the type of one
 * row is read.
 */
type Row = NonNullable<ExplainerStats['byCountry']>[number];

/**
 * These are shown besides the makers, which are the measure of the table and so not listed here.
 */
const COUNTRY_COLUMNS: readonly CountryColumn<Row>[] = [
  {
    label: 'Finished',
    hint: 'Explainers that were made to their end',
    // A count of explainers, whereas the measure of the table counts people; one maker can have
    // several.
    cell: ({ finished }) => fmtInt(finished),
  },
  { label: 'Cost', cell: ({ costUsd }) => fmtUsd(costUsd) },
];

interface ByCountryProps {
  answer: ExplainerStats;
  /**
   * Null when no country is chosen.
   */
  country: string | null;
  onPick(country: string): void;
}

/**
 * Without countries in the answer the table gets an empty list. The rows are passed on as they
 * come, not narrowed to the chosen country, which is only marked.
 */
function ByCountry({ answer, country, onPick }: ByCountryProps): ReactNode {
  return (
    <CountryBreakdown
      {...rise(2)}
      rows={answer.byCountry ?? []}
      measure={({ makers }) => makers}
      unit="makers"
      unitOne="maker"
      measureLabel="Makers"
      columns={COUNTRY_COLUMNS}
      selected={country}
      onPick={onPick}
      sub="People who started an explainer in this range, by their account's country — every country, whichever one is chosen. Pick a row to see only that country."
    />
  );
}
