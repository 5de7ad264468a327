// What people use of the product.
import type { ReactNode } from 'react';
import type { ProductUsage, UsedThing } from '#shared/service/admin/analytics/product-usage.ts';
import { GEN_RANGES } from '#shared/service/admin/analytics/window.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { Card, Tile, Tiles } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fixed, fmtInt, plural } from '../sheet/numbers.ts';
import { PeopleNote } from '../sheet/range-controls.tsx';
import { pct, rangeLabel } from '../sheet/rates.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { Track } from '../sheet/track.tsx';
import { SysAdminUsageTrends } from './usage-trends.tsx';
import { filledPart, fmtMs, num } from './values.ts';

/**
 * The ids are texts, such as "30" with the label "30d"; they are turned back into numbers when one
 * is chosen.
 */
const WINDOWS = GEN_RANGES.map((days) => ({ id: String(days), label: `${days}d` }));

/**
 * These names stand as labels beside the bars and also within the opening sentence, so each has to
 * read well in both places.
 */
const FEATURE_LABEL = {
  editor: 'Editing pages',
  create: 'Creating by AI',
  drive: 'Files and folders',
  chat: 'Chat with Vyr',
  sharing: 'Sharing',
  exports: 'Exports',
  publishing: 'Publishing',
  comments: 'Comments',
  sheets: 'Spreadsheets',
  responses: 'Answers to forms',
  versions: 'Earlier versions',
  explainers: 'Video explainers',
};
const SURFACE_LABEL = { web: 'In a browser', desktop: 'On a computer', mobile: 'On a phone' };

/**
 * Takes the number of days alone from the address: no choice of people or country is sent, and the
 * note at the end says "real" whatever the address holds. The trends get the same query, so they
 * cover the same days as the figures above them.
 */
export function SysAdminProductUsage(): ReactNode {
  const { days, setDays } = useSheetAddress();
  const query = `days=${days}`;
  const figures = useFigures('analytics/product-usage', query);
  const controls = (
    <Segments name="Range" options={WINDOWS} chosen={String(days)} onChoose={(id) => setDays(Number(id))} />
  );
  return (
    <Sheet question="What do people use?" figures={figures} controls={controls} lede={lede}>
      {(answer) => (
        <>
          <Figures {...answer} />
          <Card title="What is used" subtitle="By how many of the people who were there." index={1}>
            <UsedThings things={answer.features} people={answer.people} labels={FEATURE_LABEL} />
          </Card>
          <Card title="Where they come in" subtitle="Some use several." index={2}>
            <UsedThings things={answer.surfaces} people={answer.people} labels={SURFACE_LABEL} />
          </Card>
          <SysAdminUsageTrends query={query} />
          <small>
            <PeopleNote people="real" />
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * Names the first two features in the order of the answer, so that order decides what the sentence
 * claims. With 12 people and editor before create, it says that 12 people were there, most of them
 * for editing pages and creating by AI.
 */
export function lede({ people, features, window }: ProductUsage): string {
  const [first, second] = features.map(({ key }) => {
    const label = labelFor(FEATURE_LABEL, key);
    // Lowers the first letter and leaves the rest, so "Creating by AI" keeps its capitals at the
    // end.
    return label.charAt(0).toLowerCase() + label.slice(1);
  });
  if (!first) return `Nobody was there in ${rangeLabel(window.days)}.`;
  // A single feature is named alone, without the "and".
  const most = second ? `${first} and ${second}` : first;
  return `${plural(people, 'person was', 'people were')} there in ${rangeLabel(window.days)}, most of them for ${most}.`;
}

function Figures({ people, visits, medians }: ProductUsage): ReactNode {
  // 30 visits by 12 people are 2.5 each. With nobody there the value is null, which avoids
  // dividing by 0.
  const each = people > 0 ? fixed(visits / people, 1) : null;
  return (
    <Tiles>
      <Tile label="People" value={fmtInt(people)} sub={`${num(each)} visits each`} />
      <Tile label="A visit lasts" value={fmtMs(medians.visitMs)} sub="half of them last longer" />
      <Tile label="Editing in a visit" value={fmtMs(medians.editMs)} sub="where anything is edited" />
      <Tile
        label="To the first page"
        value={fmtMs(medians.toFirstPageMs)}
        sub="from signing up, in the first week"
      />
    </Tiles>
  );
}

interface UsedThingsProps {
  things: readonly UsedThing[];
  /**
   * Everyone who was there, the whole that the shares are taken of. It isn't the sum over the
   * things, as one person can use several; the shares may therefore add up to more than 100%.
   */
  people: number;
  labels: Readonly<Record<string, string>>;
}

function UsedThings({ things, people, labels }: UsedThingsProps): ReactNode {
  if (things.length === 0) return <p className="sh-empty">Nothing in this range.</p>;
  // Has to come after the check for an empty list, since the maximum of nothing is -Infinity. Bar
  // and share have different wholes: with 40 people and things used by 20 and 10, the bars are
  // measured against 20, the shares against 40.
  const most = Math.max(...things.map((thing) => thing.people));
  return (
    <ul className="sh-bars">
      {things.map(({ key, people: users, visits }) => (
        <Bar
          key={key}
          value={users}
          max={most}
          label={labelFor(labels, key)}
          right={
            <>
              <b>{pct(people > 0 ? users / people : null)}</b> {plural(visits, 'visit', 'visits')}
            </>
          }
        />
      ))}
    </ul>
  );
}

interface BarProps {
  value: number;
  max: number;
  label: string;
  /**
   * May follow another measure than the bar, as the share of all people does in UsedThings.
   */
  right: ReactNode;
}

/**
 * The scale is the caller's: bars of one list compare only if they are given the same `max`. It
 * draws a list item, so it belongs inside a list.
 */
export function Bar({ value, max, label, right }: BarProps): ReactNode {
  return (
    <li>
      <span title={label}>{label}</span>
      <Track filled={filledPart(value, max)} />
      <span style={{ textAlign: 'end' }}>{right}</span>
    </li>
  );
}
