// Where the visitors of a campaign live.
import type { ReactNode } from 'react';
import type { CampaignCell } from '#shared/service/admin/analytics/feed-funnel.ts';
import { countryFlag, countryName, flaggedName, isRegionCode } from '../../countries/names.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { pct } from '../sheet/rates.ts';
import './feed-funnel.css';

/**
 * How many countries fit beside a campaign; the rest are seen when it is opened.
 */
const MOST = 3;

/** The shares are of all landings, also of those without a country. */
export function TopCountries({ cells }: { cells: readonly CampaignCell[] }): ReactNode {
  // Summed before the filter, so that the shares needn't add up to 100%. With 60 landings without
  // a country, 30 from DE and 10 from SE these two get 30% and 10%.
  const total = cells.reduce((sum, { landings }) => sum + landings, 0);
  // Takes the first ones as they come and doesn't sort, so the cells have to arrive with the
  // largest first. Asking for landings above zero also keeps the total from being zero in the
  // division below.
  const top = cells.filter(({ country, landings }) => isRegionCode(country) && landings > 0).slice(0, MOST);
  if (top.length === 0) return '—';
  return (
    <span className="ff-top">
      {top.map(({ country, landings }) => (
        <span key={country} title={`${countryName(country)}: ${fmtInt(landings)} landings`}>
          {countryFlag(country)} {pct(landings / total)}
        </span>
      ))}
    </span>
  );
}

export interface CampaignCountriesProps {
  cells: readonly CampaignCell[];
  chosen: string | null;
  /** Empty for no country. */
  onPick(country: string): void;
}

/**
 * Unlike the short list, this has every cell. Those without a country are shown with their counts
 * but can't be pressed, as there is nothing to narrow the sheet to.
 */
export function CampaignCountries({ cells, chosen, onPick }: CampaignCountriesProps): ReactNode {
  if (cells.length === 0) return 'No country on record for this campaign yet.';
  return (
    <div className="ff-chips">
      {cells.map(({ country, landings, runs, signups }) => (
        <button
          key={country}
          type="button"
          className="ff-chip"
          aria-pressed={country === chosen}
          disabled={!isRegionCode(country)}
          onClick={(event) => {
            // The campaign around it has a press of its own.
            event.stopPropagation();
            // A press on the chosen one leaves it again.
            onPick(country === chosen ? '' : country);
          }}
        >
          {isRegionCode(country) ? flaggedName(country) : 'No country'}
          <small>
            {fmtInt(landings)} landed · {fmtInt(runs)} made · <b>{fmtInt(signups)}</b> signed up
          </small>
        </button>
      ))}
    </div>
  );
}
