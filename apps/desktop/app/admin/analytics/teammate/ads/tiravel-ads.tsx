// What each advertisement of the teammate brings.
import type { ReactNode } from 'react';
import type { TeammateAds } from '#shared/service/admin/analytics/teammate-ads.ts';
import { Picker } from '../../../countries/picker.tsx';
import { enumCodec, useUrlState } from '../../../requests/url-state.ts';
import { Card } from '../../sheet/figures.tsx';
import { fmtInt, fmtUsd, plural } from '../../sheet/numbers.ts';
import { ChosenCountry, RangeControls } from '../../sheet/range-controls.tsx';
import { rangeLabel } from '../../sheet/rates.ts';
import { useFigures } from '../../sheet/read-figures.ts';
import { Sheet } from '../../sheet/sheet.tsx';
import { useSheetAddress } from '../../sheet/sheet-address.ts';
import { StepRows } from '../../sheet/step-rows.tsx';
import { AD_SORTS, type AdRow, type AdSort, rowLabel, sortRows, steps } from './ad-rows.ts';

const sortCodec = enumCodec(AD_SORTS, 'qualified');
/**
 * Keyed by AdSort, so a new way to sort needs its label here before it compiles.
 */
const SORT_LABEL: Record<AdSort, string> = {
  qualified: 'Found a file',
  signups: 'Sign-ups',
  landings: 'Landings',
  returned: 'Came back',
  cost: 'Cost',
};
const SORTS = AD_SORTS.map((id) => ({ id, label: SORT_LABEL[id] }));

/**
 * The range and the country are part of the query, the order is not: choosing another order sorts
 * the loaded ads again and leaves the request unchanged. The React key of a card is its label, so
 * ad and campaign together have to be unique within an answer.
 */
export function SysAdminTiravelAds(): ReactNode {
  const address = useSheetAddress();
  const [sort, setSort] = useUrlState('sort', sortCodec);
  const figures = useFigures('analytics/teammate-ads', address.query);
  const controls = (
    <>
      <RangeControls {...address} />
      <Picker name="Order" options={SORTS} chosen={sort} onChoose={setSort} />
      <ChosenCountry {...address} />
    </>
  );
  return (
    <Sheet question="Which ad brings people who find a file?" figures={figures} controls={controls} lede={lede}>
      {({ ads }) => (
        <>
          {ads.length === 0 && <p className="sh-empty">No ad has brought anybody in this range.</p>}
          {sortRows(ads, sort).map((row, index) => (
            <Ad key={rowLabel(row)} row={row} index={index} />
          ))}
          <small>
            The cost is that of all clicks that are two days old, divided by those of them who found a file in
            that time. Week 2 ends with day 13: whoever is only just past day 7 can still come back.
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * Names the cheapest ad whatever order is chosen on the page, because it sorts by cost itself.
 */
export function lede({ ads, window }: TeammateAds): string {
  const [best] = sortRows(ads, 'cost');
  // Ads without a cost sort last, so if the first has none, no ad has one. The same test covers an
  // empty list, where there is no first.
  if (!best || best.perQualifiedCents === null)
    return `No ad has brought anybody who found a file in ${rangeLabel(window.days)}.`;
  const people = plural(best.qualified, 'person', 'people');
  // The figure is in cents and fmtUsd is given dollars: 250 becomes 2.5.
  const cost = fmtUsd(best.perQualifiedCents / 100);
  // An ad with an empty name goes by its campaign, as in rowLabel.
  return `“${best.ad || best.campaign}” is the cheapest: in ${rangeLabel(window.days)} it brought ${people} who found a file, for ${cost} each.`;
}

function Ad({ row, index }: { row: AdRow; index: number }): ReactNode {
  const { perQualifiedCents: cents } = row;
  // Compares with null instead of testing for a falsy value, so a cost of 0 cents is still shown
  // as a cost.
  const cost =
    cents === null
      ? 'No cost yet: of those who clicked two days ago or earlier, nobody found a file'
      : `${fmtUsd(cents / 100)} for each who found a file`;
  // Renames the fields of steps for StepRows. The share becomes the caption, and the width,
  // already in per cent, becomes the filled part.
  const rows = steps(row).map(({ key, label, value, share, width }) => ({
    key,
    label,
    value: fmtInt(value),
    caption: share,
    filled: width,
  }));
  return (
    <Card title={rowLabel(row)} subtitle={cost} index={index + 1}>
      <StepRows rows={rows} />
    </Card>
  );
}
