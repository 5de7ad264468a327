// Whether people take the program to their computers, and use it there.
import type { ReactNode } from 'react';
import {
  DESKTOP_MEASURES,
  type DesktopMeasure,
  type DesktopUse,
} from '#shared/service/admin/analytics/desktop-use.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { MultiSeriesTrend } from '../../charts/multi-series-trend.tsx';
import { countryName } from '../../countries/names.ts';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { Card, Stat, Tiles } from '../sheet/figures.tsx';
import { MiniBars } from '../sheet/mini-bars.tsx';
import { fmtInt, plural, shortDay } from '../sheet/numbers.ts';
import { rangeLabel } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { SheetControls } from '../sheet/sheet-controls.tsx';
import { changeVsPrev, countrySeries } from './desktop-figures.ts';

/**
 * The codec takes its values from the shared list of measures, so a measure added there is known
 * to the address too; it still needs an entry in VIEWS before anybody can choose it.
 */
const viewCodec = enumCodec(DESKTOP_MEASURES, 'opened');
/**
 * Typed by the keys of the counts, so a count that is added to the answer fails to compile until
 * it has a label here. Their order is the order of the tiles, and the chart takes its caption from
 * here as well.
 */
const LABELS: Record<keyof DesktopUse['counts'], string> = {
  people: 'People who used it',
  opened: 'Times opened',
  downloads: 'Downloads',
  installs: 'Installations',
};
/**
 * There is no view for people, though they have a tile. The ids are literals (as const), since a
 * plain string would be too wide for the type of a measure.
 */
const VIEWS = [
  { id: 'opened' as const, label: 'Opened' },
  { id: 'downloads' as const, label: 'Downloads' },
  { id: 'installs' as const, label: 'Installs' },
];
/**
 * Object.keys is typed as plain strings, hence the cast. It gives string keys in the order in
 * which they were written, so the tiles run people, opened, downloads, installs.
 */
const HEADLINES = Object.keys(LABELS) as (keyof DesktopUse['counts'])[];

/**
 * The address decides what is fetched, while the view only picks which measure of the buckets is
 * drawn: it isn't handed to useFigures.
 */
export function SysAdminDesktop(): ReactNode {
  const address = useSheetAddress();
  const [view, setView] = useUrlState('view', viewCodec);
  const figures = useFigures('analytics/desktop-use', address.query);
  // These are built before there is an answer, so the countries are undefined at first.
  const controls = <SheetControls address={address} countries={figures.answer?.countries} />;
  return (
    <Sheet question="Do people use it on their computers?" figures={figures} controls={controls} lede={lede}>
      {({ counts, window, buckets, versions }) => (
        <>
          <Card wide index={1}>
            <Tiles>
              {HEADLINES.map((key) => {
                const { current, previous } = counts[key];
                // The change is null when both counts are zero, and the tile then has no line
                // below. With 30 now and 20 before it starts with "+50%"; with 30 and 10 it starts
                // with "+20", as 10 is too few for a share.
                const change = changeVsPrev(current, previous, window.days);
                return <Stat key={key} value={fmtInt(current)} label={LABELS[key]} sub={change} />;
              })}
            </Tiles>
          </Card>
          <Card
            title="By country"
            subtitle="Each day, by where people live."
            actions={<Segments name="What is shown" options={VIEWS} chosen={view} onChoose={setView} />}
            wide
            index={2}
          >
            <Countries buckets={buckets} view={view} />
          </Card>
          <Card title="Versions in use" subtitle="The one that each person has opened last." index={3}>
            <MiniBars
              rows={versions.map(({ version, computers }) => ({ key: version, label: version, n: computers }))}
            />
          </Card>
          <small>Visitors without an account count, too: many fetch the program before they sign up.</small>
        </>
      )}
    </Sheet>
  );
}

/**
 * Only people are compared with the time before; the downloads are stated as they are. When nobody
 * used it in either span, the brackets are left out with the change.
 */
export function lede({ counts, window }: DesktopUse): string {
  const { people, downloads } = counts;
  const range = rangeLabel(window.days);
  if (people.current + downloads.current === 0) return `Nobody has used or fetched it in ${range}.`;
  const change = changeVsPrev(people.current, people.previous, window.days);
  return `${plural(people.current, 'person', 'people')} used the desktop program in ${range}${change ? ` (${change})` : ''}. It was downloaded ${plural(downloads.current, 'time', 'times')}.`;
}

/**
 * Each bucket has one map from country to count for every measure, and the view picks the map.
 * Series and buckets must keep the same order and length, as the values are matched to the days by
 * position.
 */
function Countries({ buckets, view }: { buckets: DesktopUse['buckets']; view: DesktopMeasure }): ReactNode {
  const series = countrySeries(
    buckets.map((bucket) => bucket[view]),
    countryName,
  );
  // Countries whose counts add up to zero get no series, so buckets that are there but hold only
  // zeros also end here.
  if (series.length === 0) return <p className="sh-empty">Nothing in this range.</p>;
  return (
    <MultiSeriesTrend
      buckets={buckets.map(({ day }) => ({ label: shortDay(day), sub: day }))}
      panels={[{ kind: 'stacked', height: 180, caption: LABELS[view], series }]}
    />
  );
}
