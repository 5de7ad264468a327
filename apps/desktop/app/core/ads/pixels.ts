// The pixels of ad platforms that the service has set up for the web pages. They come once, and only while the person
// allows it; inside the desktop and phone programs there are none.
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { updateAdConsent } from '../consent/ad-tags.ts';
import { hasAnalyticsConsent, hasDeclinedAnalytics, mayReportAdEvents } from '../consent/cookies.ts';
import { gpcOptsOut, resolveConsentRegion } from '../consent/region.ts';
import { inLocalWorkspaceView, isAppShell } from '../host/host.ts';
import { createLogger } from '../log/logger.ts';
import { COOKIE_CONSENT_EVENT } from '../window-events.ts';
import { type PixelPayload, takeLabels } from './conversion-labels.ts';

export interface PixelSnippet {
  html: string;
}

/** Answers how to stop listening for the person's answer. */
export function armSitePixels(): () => void {
  if (isAppShell() || inLocalWorkspaceView()) return () => {};
  void promoteAdConsentIfPermitted();
  return armPixels(SITE_SCOPE, { onPayload: takeLabels });
}

/** Loads a scope's pixels now, if they are allowed, and looks again after each answer of the person. */
export function armPixels(
  scope: string,
  { onPayload }: { onPayload?(payload: PixelPayload): void } = {},
): () => void {
  if (isAppShell()) return () => {};
  const load = (): void => void loadPixels(scope, onPayload);
  load();
  window.addEventListener(COOKIE_CONSENT_EVENT, load);
  return () => window.removeEventListener(COOKIE_CONSENT_EVENT, load);
}

/** Puts the snippet in so that its scripts run; a parser would leave them dead. */
export function injectSnippet(host: Element, { html }: PixelSnippet): void {
  for (const node of inertTemplate(html).content.childNodes) {
    if (!(node instanceof HTMLScriptElement)) {
      host.append(node.cloneNode(true));
      continue;
    }
    const script = document.createElement('script');
    for (const { name, value } of node.attributes) script.setAttribute(name, value);
    script.text = node.text;
    host.append(script);
  }
}

/** At the start, where the person or their region allows ads. */
export async function promoteAdConsentIfPermitted(): Promise<void> {
  try {
    if (hasDeclinedAnalytics()) return;
    const region = await resolveConsentRegion();
    if (gpcOptsOut(region)) updateAdConsent(false);
    else if (hasAnalyticsConsent() || !region.requiresConsent) updateAdConsent(true);
  } catch {
    // The tag keeps what it was told first.
  }
}

const SITE_SCOPE = 'site';

const log = createLogger('site-pixel');

/** Scopes whose snippets are in the page, or on their way. */
const loaded = new Set<string>();

async function loadPixels(scope: string, onPayload?: (payload: PixelPayload) => void): Promise<void> {
  await resolveConsentRegion();
  if (loaded.has(scope) || !mayReportAdEvents()) return;
  loaded.add(scope);
  try {
    const response = await fetch(`/api/v1/pixels?scope=${encodeURIComponent(scope)}`);
    if (!response.ok) throw new Error(`status ${response.status}`);
    const { snippets, ...payload } = (await response.json()) as PixelPayload & { snippets?: PixelSnippet[] };
    for (const snippet of snippets ?? []) injectSnippet(document.head, snippet);
    onPayload?.(payload);
  } catch (error) {
    loaded.delete(scope);
    log.debug('[site-pixel] could not load', { scope, err: String((error as Error).message).slice(0, 80) });
  }
}
