import { expect, test } from 'vitest';
import { respelled } from './respelled-text.ts';

test.each([
  ['caf&eacute; and tea', 'café and some tea', 'caf&eacute; and some tea'],
  ['a&nbsp;b &#38; c', 'a\u00a0b\u00a0! & c', 'a&nbsp;b&nbsp;! &#38; c'],
  ['AT&T', 'AT&TX', 'AT&TX'],
  ['one\r\ntwo', 'one\ntwo\nthree', 'one\r\ntwo\r\nthree'],
  ['on</li>e', 'on!e', 'on</li>!e'],
  ['🫖🫖', '🫖🍵🫖', '🫖🍵🫖'],
  // What is typed would make a reference or a tag of what stands there.
  ['&', '&lt;', '&amp;lt;'],
  ['a & lt;', 'a &lt;', 'a &amp;lt;'],
  ['1 <', '1 <b', '1 &lt;b'],
  ['1 < 2', '1 < 23', '1 < 23'],
  ['', '<b>', '&lt;b&gt;'],
])('%j that says %j now is written as %j', (raw, now, written) => {
  expect(respelled(raw, now, raw.includes('\r') ? '\r\n' : '\n')).toBe(written);
  const holder = document.createElement('div');
  holder.innerHTML = written.replaceAll('\r', '');
  expect(holder.textContent).toBe(now);
});
