// Each campaign: whom it brings, and how far they come.
import { Fragment, type ReactNode, useState } from 'react';
import type { FeedFunnel } from '#shared/service/admin/analytics/feed-funnel.ts';
import { TableScroll } from '../../../core/kit/table/table-scroll.tsx';
import { CHART_C } from '../../charts/palette.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { kOfN, pct } from '../sheet/rates.ts';
import { filledOf, Track } from '../sheet/track.tsx';
import { CampaignCountries, TopCountries } from './campaign-countries.tsx';
import './feed-funnel.css';
import { when } from './when.ts';

/**
 * The cells of a row are written by hand and have to keep this order.
 */
const HEADINGS = ['Landed', 'Made something', 'Signed up'];

/**
 * The country is the one chosen for the sheet, not for one campaign, so it is marked in whichever
 * campaign is opened.
 */
export interface CampaignsProps {
  campaigns: FeedFunnel['campaigns'];
  country: string | null;
  onPick(country: string): void;
}

/**
 * A press anywhere on a row opens or closes it. The button inside has no handler: its click rises
 * to the row, which also makes the keyboard work. A handler on both would toggle twice.
 */
export function Campaigns({ campaigns, country, onPick }: CampaignsProps): ReactNode {
  // Holds the campaign that is open, so there is one at most and opening another closes it. Null
  // is for none.
  const [open, setOpen] = useState<string | null>(null);
  if (campaigns.length === 0) return <p className="sh-empty">Nobody has come by a campaign in this range.</p>;
  // The best rate of all campaigns, against which the bars of a column are drawn. Campaigns
  // without landings count as 0 here, and 0 is also the result when no campaign has any runs or
  // sign-ups.
  const topOf = (kind: 'runs' | 'signups') =>
    campaigns.reduce((top, campaign) => Math.max(top, rateOf(campaign, kind) ?? 0), 0);
  // Each column has its own top, because sign-ups may be far rarer than runs and their bars would
  // hardly show on a common scale. Bars can thus be compared down a column but not across.
  const [topMade, topSigned] = [topOf('runs'), topOf('signups')];
  return (
    <TableScroll>
      <table className="ds-table">
        <thead>
          <tr>
            <th scope="col">Campaign</th>
            {HEADINGS.map((heading) => (
              <th key={heading} scope="col">
                {heading}
              </th>
            ))}
            <th scope="col">Countries</th>
            <th scope="col">Last one came</th>
          </tr>
        </thead>
        <tbody>
          {campaigns.map((row) => {
            // Compared strictly, since a row without a name would pass for closed in a check for
            // truth. The countries go in a second table row, whose cell spans the headings and the
            // three columns around them.
            const isOpen = row.campaign === open;
            return (
              <Fragment key={row.campaign}>
                <tr className="ff-campaign" onClick={() => setOpen(isOpen ? null : row.campaign)}>
                  <th scope="row">
                    <button type="button" aria-expanded={isOpen}>
                      {row.campaign || 'No campaign'}
                    </button>
                  </th>
                  <td>{fmtInt(row.landings)}</td>
                  <td title={kOfN(row.runs, row.landings)}>
                    <Bar rate={rateOf(row, 'runs')} top={topMade} />
                  </td>
                  <td title={kOfN(row.signups, row.landings)}>
                    <Bar rate={rateOf(row, 'signups')} top={topSigned} strong />
                  </td>
                  <td>
                    <TopCountries cells={row.countries} />
                  </td>
                  <td>{row.lastAt ? when(row.lastAt) : '—'}</td>
                </tr>
                {isOpen && (
                  <tr>
                    <td colSpan={HEADINGS.length + 3}>
                      <CampaignCountries cells={row.countries} chosen={country} onPick={onPick} />
                    </td>
                  </tr>
                )}
              </Fragment>
            );
          })}
        </tbody>
      </table>
    </TableScroll>
  );
}

/**
 * With 40 landings and 10 runs this is 0.25. Without landings it is undefined and not 0, so that
 * "no base" stays apart from "nobody did".
 */
function rateOf(campaign: FeedFunnel['campaigns'][number], kind: 'runs' | 'signups'): number | undefined {
  return campaign.landings > 0 ? campaign[kind] / campaign.landings : undefined;
}

interface BarProps {
  /** A fraction; missing without a base. */
  rate: number | undefined;
  /** The rate that fills it. */
  top: number;
  /**
   * Sets off the sign-ups from the runs by colour.
   */
  strong?: boolean;
}

/**
 * The bar and the number say different things: the bar is the rate against the best one, the
 * number is the rate itself. At a rate of 0.05 and a top of 0.1 the bar is half of the best one. A
 * missing rate draws as an empty bar, but reaches the text as missing.
 */
export function Bar({ rate, top, strong = false }: BarProps): ReactNode {
  return (
    <span className="ff-bar">
      <Track filled={filledOf(rate ?? 0, top)} color={strong ? CHART_C.teal : CHART_C.faint} />
      {pct(rate)}
    </span>
  );
}
