/*
 * Pairs what an author wrote with what the page says now, and expects unchanged parts to keep
 * their spelling. Texts are also parsed back, so a spelling that merely looks right fails.
 */
import { expect, test } from 'vitest';
import { respelled, respelledTag } from './respelled-text.ts';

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
  // Only a row whose source has `\r` asks for `\r\n`. In `a & lt;` just the space goes, yet the
  // kept `&` must become `&amp;`, or it would join `lt;` into a reference.
  expect(respelled(raw, now, raw.includes('\r') ? '\r\n' : '\n')).toBe(written);
  const holder = document.createElement('div');
  holder.innerHTML = written.replaceAll('\r', '');
  expect(holder.textContent).toBe(now);
});

test.each([
  ["<p  Class='a' data-box id=x>", { class: 'a', 'data-box': '', id: 'x' }, "<p  Class='a' data-box id=x>"],
  ["<p class='a' data-box id=x>", { class: 'b', 'data-box': '', id: 'x' }, '<p class="b" data-box id=x>'],
  ['<p title="a &amp; b"\n  style=x >', { title: 'a & b', lang: 'en' }, '<p title="a &amp; b" lang="en" >'],
  ['<input a=1 a=2 value=x/>', { a: '1', value: 'x/' }, '<input a=1 value=x/>'],
  ['<P>', { title: '"' }, '<P title="&quot;">'],
])('the tag %s of an element with %j is written as %s', (raw, attributes, written) => {
  const el = document.createElement(/\w+/.exec(raw)![0]);
  for (const [name, value] of Object.entries(attributes)) el.setAttribute(name, value);
  // A name is written once, so `a=2` goes; `style`, which the element lacks, goes too, and `lang`
  // follows the last attribute.
  expect(respelledTag(raw, el)).toBe(written);
});
