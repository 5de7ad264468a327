// Where the people live who generate things.
import type { ReactNode } from 'react';
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { CountryBreakdown, type CountryColumn } from '../../countries/breakdown.tsx';
import { fmtInt, fmtUsd } from '../sheet/numbers.ts';
import { rangeLabel } from '../sheet/rates.ts';
import { rise } from '../sheet/rise.ts';

/**
 * `byCountry` may be missing from the answer, so that case is taken off before the type of one row
 * is read.
 */
type Row = NonNullable<GenerationStats['byCountry']>[number];

const GEN_COUNTRY_COLUMNS: readonly CountryColumn<Row>[] = [
  { label: 'People', cell: ({ people }) => fmtInt(people) },
  { label: 'Cost', cell: ({ costUsd }) => fmtUsd(costUsd) },
  {
    label: 'Each',
    hint: 'What one generation has cost on average',
    // $6 for 40 generations is $0.15 each. A country with none made gets a dash, as there is
    // nothing to divide by.
    cell: ({ costUsd, made }) => (made > 0 ? fmtUsd(costUsd / made) : '—'),
  },
];

export interface ByCountryProps {
  d: GenerationStats;
  country: string | null;
  onPick(country: string): void;
}

/**
 * Keeps no choice of its own: `country` says which row is selected and `onPick` reports a click,
 * so the caller must pass the new country back in. An answer without countries is shown as an
 * empty list.
 */
export function ByCountry({ d, country, onPick }: ByCountryProps): ReactNode {
  const range = rangeLabel(d.window.days);
  return (
    <CountryBreakdown
      {...rise(5)}
      rows={d.byCountry ?? []}
      measure={({ made }) => made}
      unit="generations"
      unitOne="generation"
      measureLabel="Made"
      columns={GEN_COUNTRY_COLUMNS}
      selected={country}
      onPick={onPick}
      sub={`New things started in ${range} (AI edits of existing work left out), by the maker's account country — every country, whichever one is chosen. Pick a row to see only that country.`}
    />
  );
}
