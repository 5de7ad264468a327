/*
 * Runs the address pattern over pieces of style text and compares its finds in order; malformed
 * calls must give none.
 */
import { expect, test } from 'vitest';
import { CSS_ADDRESS } from './css-address.ts';

/**
 * The closing quote is dropped, so a lone quote is an empty address.
 */
const addressesIn = (css: string) =>
  [...css.matchAll(CSS_ADDRESS)].map(([, quote, address]) => quote + address!);

test.each([
  ['background: url(a.png) no-repeat, URL( "b (1).png" )', ['a.png', '"b (1).png']],
  [`src: url('it\\'s.png') format("x"), url("a'b.png")`, [`'it\\'s.png`, `"a'b.png`]],
  ['url("data:image/svg+xml,%3Csvg xmlns=\'x\'%3E")', [`"data:image/svg+xml,%3Csvg xmlns='x'%3E`]],
  ['url(#a) url() url("") url(a b) url("a) url(c.png)', ['#a', '"', 'c.png']],
])('%s', (css, addresses) => {
  expect(addressesIn(css)).toEqual(addresses);
});
