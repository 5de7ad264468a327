// Whether what people publish is visited, as it happens.
import type { ReactNode } from 'react';
import type { PublishedSites } from '#shared/service/admin/analytics/published-sites.ts';
import { Kpi, Tile, Tiles } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt, plural } from '../sheet/numbers.ts';
import { ChosenCountry, RangeControls } from '../sheet/range-controls.tsx';
import { rangeLabel } from '../sheet/rates.ts';
import { useLiveFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { Funnel } from './site-funnel.tsx';

/**
 * Ten seconds in milliseconds, handed to useLiveFigures.
 */
const AGAIN_MS = 10_000;

/**
 * Words for the keys of the answer's `facts`. The order of the tiles is that of the answer, not of
 * this table.
 */
const FACT_LABEL = {
  visited: 'Pages with visitors',
  usual_visits: 'Usual visits of a page',
  unvisited: 'New pages without any',
  answers: 'Answers collected',
};

/**
 * The address is the one source for the range and the country: its query decides which figures are
 * read, and the same object is spread into both controls.
 */
export function SysAdminPublishedSites(): ReactNode {
  const address = useSheetAddress();
  const figures = useLiveFigures('analytics/published-sites', address.query, AGAIN_MS);
  const controls = (
    <>
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  // The lede and the child are both functions of the answer, so neither has to deal with a state
  // in which there is none.
  return (
    <Sheet question="Is what people publish visited?" figures={figures} controls={controls} lede={lede}>
      {(answer) => <Cards {...answer} />}
    </Sheet>
  );
}

/**
 * `sites` and `publishers` count what was published in the range, while `visits` also takes in
 * older pages. That is why there can be visits without a single new page. `window` is the range
 * from the answer and hides the browser's global of that name here.
 */
export function lede({ sites, publishers, visits, window }: PublishedSites): string {
  const range = rangeLabel(window.days);
  const visited = plural(visits, 'visit', 'visits');
  // Without this early return, the sentence below would tell of 0 people who published 0 pages.
  if (sites === 0) return `Nobody published a page in ${range}; those from before had ${visited}.`;
  const people = `${plural(publishers, 'person', 'people')} published ${plural(sites, 'page', 'pages')} in ${range}`;
  return `${people}. With those from before, they had ${visited}.`;
}

/**
 * Takes the answer spread out as props. The two funnels are separate lists of steps, each with a
 * scale of its own, and the facts follow as they come, so one that is added to the answer shows up
 * without a change here.
 */
function Cards({ sites, publishers, visits, visitors, published, claimed, facts }: PublishedSites): ReactNode {
  return (
    <>
      <Tiles>
        <Tile label="Published" value={fmtInt(sites)} sub={`by ${plural(publishers, 'person', 'people')}`} />
        <Tile label="Visits" value={fmtInt(visits)} sub="to all pages" accent="var(--ds-good)" pulse />
        <Tile
          label="Visitors"
          value={fmtInt(visitors)}
          sub="each once a day"
          accent="var(--ds-warn)"
          approx="Best-effort estimate — daily-salted IP hashes, no cookies; under-counts shared-IP visitors"
        />
      </Tiles>
      <Funnel title="Publishing a page" steps={published} index={1} />
      <Funnel
        title="Taking over a page"
        subtitle="One that was made before its owner had an account."
        steps={claimed}
        index={2}
      />
      <Tiles>
        {facts.map(({ key, value, warns }) => (
          <Fact key={key} label={labelFor(FACT_LABEL, key)} value={value} warns={warns} />
        ))}
      </Tiles>
    </>
  );
}

/**
 * A `warns` that is false and one that is missing come to the same: no tone is passed, and the
 * figure looks like the others.
 */
export const Fact = (props: { label: string; value: number; warns?: boolean | undefined }): ReactNode => (
  <Kpi label={props.label} value={fmtInt(props.value)} tone={props.warns ? 'warn' : undefined} />
);
