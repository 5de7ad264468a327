// Counts which surfaces a person comes to (the feed, the demos, support, the application), and the link that led there.
import { shapeStoredPath } from '#shared/telemetry/address-shapes.ts';
import { onAddressChange } from '../../core/address/address-bar.ts';
import { track } from '../../core/analytics/track.ts';
import { reportCampaignLanding } from '../../create/campaign-landing.ts';

const MOST_PROPERTIES = 12;
const CAMPAIGN_KEY = /^(?:utm_(?:source|medium|campaign|content|term)|[a-z]{1,10}clk?id|gbraid|wbraid)$/;

/**
 * A surface is counted when it is another than the last one. Works until the function that it answers is called. `arrival` is
 * the address that the window was opened with, when that may be another one by now.
 */
export function installSurfaceVisits(arrival = location.href): () => void {
  let last: string | null = null;
  const count = ({ pathname, searchParams: query, search } = new URL(location.href)) => {
    const surface = surfaceOf(pathname, query);
    if (surface && surface !== last) {
      last = surface;
      track('surface_visited', { surface, properties: landingProperties(pathname, query) });
    }
    reportCampaignLanding(search);
  };
  count(new URL(arrival));
  return onAddressChange(() => count());
}

export function surfaceOf(path: string, query: URLSearchParams): string | null {
  if (/^\/(?:$|feed(?:\/|$))/.test(path)) return 'feed';
  if (/^\/demos(?:\/|$)/.test(path)) return 'demos';
  if (path.startsWith('/support')) return 'support';
  if (!path.startsWith('/app')) return null;
  return query.get('onboarding') === 'templates' ? 'templates' : 'app';
}

/** Of a prompt in the link, only that there is one. */
export function landingProperties(path: string, query: URLSearchParams): Record<string, unknown> {
  const pId = query.get('p_id')?.trim().toLowerCase().slice(0, 64);
  const pageId = query.get('page_id')?.trim().slice(0, 64);
  const properties: Record<string, unknown> = {
    landingPath: shapeStoredPath(path).slice(0, 120),
    ...(pId && { pId }),
    ...(pageId && { pageId }),
    ...(query.has('p_enc') && { hasPEnc: true }),
    ...((query.has('p') || query.has('prompt')) && { hasP: true }),
  };
  for (const [name, value] of query) {
    if (Object.keys(properties).length >= MOST_PROPERTIES) break;
    const key = name.toLowerCase();
    if (value && CAMPAIGN_KEY.test(key)) properties[key] = value.slice(0, 80);
  }
  return properties;
}
