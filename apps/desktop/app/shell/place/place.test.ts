// Where a person lands, and what is counted of how they came.
import { expect, it } from 'vitest';
import { NO_CHAT } from '../../chat/chat-feature.ts';
import { landingPlace } from './landing-place.ts';
import { landingProperties, surfaceOf } from './surface-visits.ts';

// Each row overrides only what differs from NO_CHAT and from a member with the drive navigation
// on. A guest waits while shellKnown is false although the chat is on, and reaches the chat only
// with shell as well.
it.each([
  [{}, {}, 'mainpage'],
  [{ known: false }, {}, 'wait'],
  [{ on: true }, {}, 'chat'],
  [{ on: true }, { driveNav: false }, 'mainpage'],
  [{ on: true, shellKnown: false }, { isGuest: true }, 'wait'],
  [{ on: true }, { isGuest: true }, 'mainpage'],
  [{ on: true, shell: true }, { isGuest: true }, 'chat'],
])('with the chat %j, %j lands on %s', (chat, who, landing) => {
  expect(landingPlace({ ...NO_CHAT, ...chat }, { isGuest: false, driveNav: true, ...who })).toBe(landing);
});

// After "/feed" the path must end or go on with a slash, which rules out "/feedback". Only the
// onboarding value "templates" is a surface of its own.
it.each([
  ['/', 'feed'],
  ['/feed/x', 'feed'],
  ['/feedback', null],
  ['/app?onboarding=templates', 'templates'],
  ['/app/harbour/?onboarding=upload', 'app'],
])('%s is %s', (address, surface) => {
  const { pathname, searchParams } = new URL(address, 'http://x');
  expect(surfaceOf(pathname, searchParams)).toBe(surface);
});

it('counts a link without its prompt, and twelve properties at most', () => {
  // landingPath, pId, hasP and utm_source take four of the twelve places, so the loop stops after
  // eight of these keys.
  const clicks = [...'abcdefghijkl'].map((letter) => `${letter}clid=1`).join('&');
  const properties = landingProperties(
    '/app',
    new URLSearchParams(`p=secret&p_id=+AB+&UTM_source=x&other=1&${clicks}`),
  );
  expect(properties).toMatchObject({ hasP: true, pId: 'ab', utm_source: 'x' });
  expect(Object.keys(properties)).toHaveLength(12);
  expect(JSON.stringify(properties)).not.toMatch(/secret|other/);
});
