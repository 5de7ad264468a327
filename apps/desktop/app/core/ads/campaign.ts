// What an address says about the advertisement or the link that led to it, and tidying the address afterwards.
import { arrivalQuery } from '../address/arrival-address.ts';

const MOST_KEYS = 8;
const LONGEST_CLICK_ID = 200;
const LONGEST_VALUE = 100;

/** The keys that ad platforms and newsletters add to links. In lower case. */
export function isCampaignKey(key: string): boolean {
  return isClickId(key) || /^utm_(?:source|medium|campaign|content|term)$/.test(key);
}

export function campaignParams(query: string): Record<string, string> {
  const params: Record<string, string> = {};
  try {
    for (const [name, value] of new URLSearchParams(query)) {
      const key = name.toLowerCase();
      if (!value || !isCampaignKey(key)) continue;
      if (Object.keys(params).length >= MOST_KEYS) break;
      params[key] = value.slice(0, isClickId(key) ? LONGEST_CLICK_ID : LONGEST_VALUE);
    }
  } catch {
    // What was read so far counts.
  }
  return params;
}

/** What the address of this page's load carried; null for a visit without a campaign. */
export function currentCampaign(): Record<string, string> | null {
  const params = campaignParams(arrivalQuery());
  return Object.keys(params).length ? params : null;
}

/** The campaign's name, or that of the link that brought a prompt along. */
export function visitCampaign(): string | undefined {
  const landing = new URLSearchParams(arrivalQuery());
  const name = landing.get('utm_campaign') || landing.get('c') || landing.get('p_id');
  return name?.trim().slice(0, LONGEST_VALUE) || undefined;
}

/** An address of the app with the visit's campaign, for a step that loads the page anew. */
export function withCampaign(address: string): string {
  const [, path = '', query = '', fragment = ''] = /^([^?#]*)(\?[^#]*)?(#.*)?$/s.exec(address) ?? [];
  const params = new URLSearchParams(query);
  for (const [key, value] of Object.entries(currentCampaign() ?? {}))
    if (!params.has(key)) params.set(key, value);
  return path + (params.size ? `?${params}` : '') + fragment;
}

/** Takes prompt parameters off the address once they have been used. Answers whether it had any. */
export function spendPromptParams(names: readonly string[]): boolean {
  if (typeof window === 'undefined') return false;
  try {
    const url = new URL(location.href);
    const { searchParams } = url;
    if (!names.some((name) => searchParams.has(name))) return false;
    const link = searchParams.get('p_id');
    for (const name of names) searchParams.delete(name);
    if (link && !searchParams.has('c')) searchParams.set('c', link.slice(0, LONGEST_VALUE));
    history.replaceState(history.state, '', url.pathname + url.search + url.hash);
    return true;
  } catch {
    return false;
  }
}

function isClickId(key: string): boolean {
  return /clk?id$/.test(key) || key === 'gbraid' || key === 'wbraid';
}
