/*
 * Feeds pagesOf a reply cut at different points and hands each result on as `shown` for the next
 * call, as the stream does while text arrives. Pages are compared as short strings with their tags
 * stripped.
 */
import { expect, test } from 'vitest';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { pagesOf, type StreamedPage } from './streamed-pages.ts';

const said = (pages: readonly StreamedPage[]) =>
  pages.map(({ path, kind, done, html }) => `${path} ${kind} ${done} ${html.replace(/<[^>]*>/g, '')}`);

test('the pages of a new site come one after the other, the first under the name that was claimed for it', () => {
  const place = { folderPath: 'ws/Fair', filePath: 'ws/Fair/Our fair.html' };
  const reply =
    '=== FILE: index.html ===\n<h1>Fair</h1>\n=== FILE: style.css ===\nh1 {}\n=== FILE: b.html ===\n<h1>Prog';
  // Forty characters end on the first `=` of the next file marker, and that lone sign must not
  // show up as page text.
  const first = pagesOf(reply.slice(0, 40), place, [], []);
  expect(said(first)).toEqual(['Our fair.html create false Fair']);
  const both = pagesOf(reply, place, [], first);
  // The stylesheet is dropped before positions are counted, so b.html is last and stays
  // unfinished.
  expect(said(both)).toEqual(['Our fair.html create true Fair', 'b.html create false Prog']);
  // What hasn't grown isn't worked out again.
  expect(pagesOf(`${reply}ramme`, place, [], both)[0]?.html).toBe(both[0]?.html);
  expect(pagesOf('', place, [], both)).toEqual([]);
});

test('a changed page shows the change in its place, also when the reply names no file', () => {
  const bases = [{ name: 'plan.html', html: '<h1>Old</h1>\n<p>Stays</p>' }];
  const reply = [OPEN, '<h1>Old</h1>', MID, '<h1>New</h1>', CLOSE].join('\n');
  expect(said(pagesOf(reply, { folderPath: 'ws/A' }, bases, []))).toEqual(['plan.html edit false New\nStays']);
});
