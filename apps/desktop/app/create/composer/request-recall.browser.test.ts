import { expect, test } from 'vitest';
import { session } from '../../core/session/session.ts';
import {
  carryRequest,
  forgetBuiltRequest,
  forgetStreamRequest,
  KEPT_FOR_MS,
  keepStreamRequest,
  REQUEST_KEY,
  recallRequest,
  recallStreamRequest,
} from './request-recall.ts';

test('a request is kept for a day, and what is no request is not', () => {
  keepStreamRequest({ text: 'A poster for our fair', kind: 'image' }, 1000);
  expect(recallRequest(1000 + KEPT_FOR_MS)).toEqual({ text: 'A poster for our fair', kind: 'image' });
  expect(recallStreamRequest(1001 + KEPT_FOR_MS)).toBe(null);
  expect(sessionStorage.getItem(REQUEST_KEY)).toBe(null);
  keepStreamRequest({ text: 'A poster' });
  keepStreamRequest({ text: '  ' });
  expect(recallRequest()).toBe(null);
  sessionStorage.setItem(REQUEST_KEY, '{half');
  expect([recallRequest(), sessionStorage.getItem(REQUEST_KEY)]).toEqual([null, '{half']);
  forgetStreamRequest();
});

test('what is built is no longer offered, and what was begun meanwhile is', () => {
  keepStreamRequest({ text: 'A poster, and a menu ' });
  forgetBuiltRequest('A poster');
  expect(recallStreamRequest()).toBe('A poster, and a menu ');
  forgetBuiltRequest('A poster, and a menu');
  expect(recallStreamRequest()).toBe(null);
});

test.each([
  ['signed out', null, 'A menu'],
  ['as a guest', { id: 'g', isGuest: true }, 'A menu'],
  ['in an account', { id: 'ada' }, null],
])('what was typed %s goes along when somebody else signs in, or does not', (_, user, carried) => {
  sessionStorage.clear();
  session.set({ user: user as never, authChecked: true });
  keepStreamRequest({ text: 'A menu' });
  // The session has ended, and the composer is drawn anew.
  session.set({ user: null, authChecked: true });
  keepStreamRequest({ text: 'A menu' });
  const putBack = carryRequest();
  sessionStorage.clear();
  putBack();
  expect(recallStreamRequest()).toBe(carried);
  sessionStorage.clear();
});
