/*
 * Pins the exact markup of the live data box and the path that asks its source. The two treat
 * empty values differently: the box drops them, the path keeps them.
 */
import { expect, test } from 'vitest';
import { buildLiveDataSnippet, liveDataPath } from './live-data.ts';

test('the box of live data carries its source and what was filled in', () => {
  expect(buildLiveDataSnippet('clock', { zone: 'UTC', place: '', days: 3, gone: null })).toBe(
    '<div data-veskarune-live-data="clock" data-params="{&quot;zone&quot;:&quot;UTC&quot;,&quot;days&quot;:&quot;3&quot;}"' +
      ' class="qz-live-data-widget" style="display:inline-block;padding:12px 16px;border-radius:8px;' +
      'background:rgba(20,184,166,0.08);border:1px solid rgba(20,184,166,0.25);font-family:inherit;min-width:120px;">' +
      '<span class="qz-live-data-loading" style="color:#5f6368;font-size:14px;">Loading live data…</span></div>',
  );
  // Quotes and angle brackets in the source or a value must not end the attribute they stand in.
  // The eight brackets left belong to the box's own four tags.
  const hostile = buildLiveDataSnippet('a" onclick="x', { q: '"><img src=x onerror=y>&quot;' });
  expect(hostile.match(/[<>]/g)).toHaveLength(8);
  expect(hostile).not.toMatch(/"a" |onclick="/);
});

test('a source is asked as one name, with every parameter', () => {
  expect(liveDataPath('town/my clock', { zone: 'Europe/Oslo', place: '' })).toBe(
    '/live-data/town%2Fmy%20clock?zone=Europe%2FOslo&place=',
  );
});
