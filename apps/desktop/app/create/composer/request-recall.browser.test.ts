import { expect, test } from 'vitest';
import {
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
