// Tells the service that a campaign's link has led here, once for each query.
import { shapeStoredPath } from '#shared/telemetry/address-shapes.ts';
import { campaignParams } from '../core/ads/campaign.ts';
import { createLogger } from '../core/log/logger.ts';
import { apiBase } from '../core/service/api-address.ts';

const log = createLogger('campaign-landing');
let lastQuery = '';

export function reportCampaignLanding(query: string): void {
  if (!query || query === lastQuery) return;
  // Set before anything is sent, so a report that fails is not repeated for the same query. Only
  // the latest query is held: A, B, A reports A twice.
  lastQuery = query;
  try {
    const params = campaignParams(query);
    if (Object.keys(params).length === 0) return;
    // `keepalive` lets the request outlast the page. A rejection comes too late for the
    // surrounding `try`, so it is dropped here.
    fetch(`${apiBase()}/analytics/campaign-landing`, {
      method: 'POST',
      keepalive: true,
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ params, path: shapeStoredPath(location.pathname) }),
    }).catch(() => {});
  } catch (error) {
    log.warn('[campaign-landing] could not report the landing', error);
  }
}
