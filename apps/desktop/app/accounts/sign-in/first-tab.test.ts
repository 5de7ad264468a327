import { beforeEach, expect, test, vi } from 'vitest';
import { PENDING_SITE_KEY } from '../../create/onboarding/feed-stash.ts';
import { type Arrival, detectFeedSignupIntent, initialAuthTab } from './first-tab.ts';

const held = new Map<string, string>();
beforeEach(() => {
  held.clear();
  vi.stubGlobal('sessionStorage', { getItem: (key: string) => held.get(key) ?? null });
});

test.each<[address: string, more: Partial<Arrival>, tab: string]>([
  ['/signup', { loginOnly: true }, 'login'],
  ['/signup', { hadAccount: true }, 'signup'],
  ['/login', {}, 'login'],
  ['/app', { inApp: true }, 'signup'],
  ['/app', { inApp: true, hadAccount: true }, 'login'],
  ['/app?onboarding=templates', {}, 'signup'],
  ['/app/harbour/Plan.html', {}, 'signup'],
  ['/login?next=/app/harbour/Plan.html?mode=preview', {}, 'signup'],
  ['/login?next=/app/harbour/', {}, 'login'],
])('%s with %o begins at "%s"', (address, more, tab) => {
  const { pathname, search } = new URL(address, 'https://lumivex.test');
  expect(initialAuthTab({ pathname, search, ...more })).toBe(tab);
});

test('what the feed holds comes before what the address says', () => {
  expect(detectFeedSignupIntent('?onboarding=AI-prompt')).toBe('feed-ai-prompt');
  expect(detectFeedSignupIntent('?onboarding=constructor')).toBeUndefined();
  held.set(PENDING_SITE_KEY, 'fair');
  expect(detectFeedSignupIntent('?onboarding=rewrite')).toBe('feed-clone');
  vi.stubGlobal('sessionStorage', undefined);
  expect(detectFeedSignupIntent('?onboarding=rewrite')).toBe('feed-rewrite');
});
