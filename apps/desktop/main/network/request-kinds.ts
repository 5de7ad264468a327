// What a request is about, told by its address alone: advertising, or text on its way to an AI in the cloud.
import { localFamilyOf } from '#shared/shell/local-hosts.ts';
import { routeFamily } from '../local-api/routes/absent.ts';

/** Advertising and trackers, with all their sub-domains. */
export const AD_HOSTS: readonly string[] = [
  'adform.net',
  'adnxs.com',
  'ads-twitter.com',
  'ads.linkedin.com',
  'adsrvr.org',
  'amazon-adsystem.com',
  'analytics.tiktok.com',
  'bat.bing.com',
  'casalemedia.com',
  'clarity.ms',
  'connect.facebook.net',
  'criteo.com',
  'criteo.net',
  'doubleclick.net',
  'google-analytics.com',
  'googleadservices.com',
  'googlesyndication.com',
  'googletagmanager.com',
  'hotjar.com',
  'moatads.com',
  'outbrain.com',
  'pubmatic.com',
  'quantserve.com',
  'rubiconproject.com',
  'scorecardresearch.com',
  'snap.licdn.com',
  'taboola.com',
];

export const AI_VENDOR_HOSTS: readonly string[] = [
  'aiplatform.googleapis.com',
  'api.anthropic.com',
  'api.cohere.com',
  'api.deepseek.com',
  'api.groq.com',
  'api.mistral.ai',
  'api.openai.com',
  'api.perplexity.ai',
  'api.together.xyz',
  'api.x.ai',
  'generativelanguage.googleapis.com',
  'openai.azure.com',
  'openrouter.ai',
];

/** Below the service's AI routes, but nothing of theirs reaches a model: notes about runs, and the person's choices. */
export const NOT_AI_PATHS: readonly RegExp[] = [
  /\/ai\/acknowledgments(?:\/|$)/,
  /\/ai\/doc-autocomplete\/preference(?:\/|$)/,
  /\/ai\/element-create\/sources(?:\/|$)/,
  /\/ai\/gen\/(?:marker|stage-estimate)(?:\/|$)/,
  /\/ai\/intake\/cancel(?:\/|$)/,
];

export function isAdRequestUrl(address: string): boolean {
  const url = URL.parse(address);
  if (!url || !/^https?:$/.test(url.protocol)) return false;
  if (url.hostname === 'www.facebook.com') return url.pathname.startsWith('/tr');
  if (url.hostname === 'www.google.com') return /\/(?:pagead|ads|ccm)\//.test(url.pathname);
  return isOnList(url.hostname, AD_HOSTS);
}

export function isAiRequestUrl(address: string): boolean {
  const url = URL.parse(address);
  if (!url || !/^(?:https?|wss?):$/.test(url.protocol)) return false;
  // The workspace on this computer answers itself: nothing leaves.
  if (localFamilyOf(url.host) === 'lxlocal') return false;
  if (isOnList(url.hostname, AI_VENDOR_HOSTS)) return true;
  if (NOT_AI_PATHS.some((path) => path.test(url.pathname))) return false;
  return /(?:^|\/)api\/v1\/ai(?:\/|$)/.test(url.pathname);
}

/** For the log: which route, without what the address holds beyond it. */
export function aiRouteFamily(address: string): string {
  const path = /\/api\/v1(\/.*)$/.exec(URL.parse(address)?.pathname ?? '')?.[1];
  return path ? routeFamily(path) : 'vendor';
}

function isOnList(host: string, list: readonly string[]): boolean {
  return list.some((entry) => host === entry || host.endsWith(`.${entry}`));
}
