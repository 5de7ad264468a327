import { expect, test } from 'vitest';
import { targetOf } from './follow-link.ts';

test.each([
  ['/app/harbour/Plan.html?comment=c1#end', '/app/harbour/Plan.html?comment=c1#end'],
  ['HTTPS://example.com/a', 'HTTPS://example.com/a'],
  ['//example.com/a', undefined],
  ['/\\example.com/a', undefined],
  ['javascript:alert(1)', undefined],
  ['app/harbour', undefined],
  [null, undefined],
])('the link %s leads to %s', (link, address) => {
  expect(targetOf(link)?.address).toBe(address);
});
