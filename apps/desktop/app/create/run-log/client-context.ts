// The kind of window that a create run takes place in, and what brought the person there.
import type { ClientContext } from '#shared/service/create-runs.ts';
import { visitCampaign } from '../../core/ads/campaign.ts';
import { captureContext } from '../../core/analytics/device-context.ts';
import { isElectronRuntime } from '../../core/host/host.ts';
import { appVersion } from '../../core/service/app-version.ts';
import { visitSource } from '../../core/sign-in/visit-source.ts';

/**
 * An empty reading becomes null. `startFlowRun` spreads the origin of a hand-over over this
 * answer, so a `surface` given there wins over the one that the path tells.
 */
export function clientContext(): ClientContext {
  const { browserName, os, deviceType, viewportW, viewportH, timezone, langHeader } = captureContext();
  const path = globalThis.location?.pathname;
  // A width of 1280 without a height reads `1280x?`, and without a width the viewport is null.
  // Where there is no location, `surface` is left out.
  return {
    browser: browserName || null,
    os: os || null,
    device: deviceType || null,
    viewport: viewportW ? `${viewportW}x${viewportH || '?'}` : null,
    tz: timezone || null,
    locale: langHeader || null,
    appVersion: appVersion(),
    platform: isElectronRuntime() ? 'desktop' : 'web',
    source: visitSource(),
    campaign: visitCampaign(),
    ...(path !== undefined && { surface: path.startsWith('/feed') ? 'feed' : 'app' }),
  };
}
