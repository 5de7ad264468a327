/*
 * Checks that putting a design on a sample reply changes its looks and loses none of its longer
 * words. Sample replies are made from a small request, passed through withDesign, and compared by
 * marks, words and colour values in the HTML. The cases cover single pages, a whole site, and a
 * page that takes its colours from another.
 */
import { expect, test } from 'vitest';
import type { AiRequest } from '#shared/service/generation.ts';
import { sampleReply } from './sample-replies.ts';
import { withDesign } from './worn-design.ts';

const wished = (format: string, request: string): AiRequest => ({
  callId: 'chat.file-create',
  messages: [{ role: 'user', content: `${request}\n\nFormat: ${format}` }],
  context: { originalPrompt: request },
});
/**
 * Styles and titles go with their contents, other tags alone. Only words of five characters or
 * more count.
 */
const textsOf = (html: string) =>
  html.replace(/<(style|title)[\s\S]*?<\/\1>|<[^>]*>/g, ' ').match(/[\w’]{5,}/g)!;

test.each([
  ['document', 'data-lx-doc-design="crayons"'],
  ['presentation', 'data-lx-deck-design="crayons"'],
  ['webpage', 'data-lx-web-design="crayons"'],
])('a %s wears its design, with all its words', async (format, mark) => {
  const plain = sampleReply(wished(format, 'Bees & hedges'));
  const worn = await withDesign(plain, { slug: 'crayons', theme: { colour: 'meadow' } });
  expect(worn.page).toContain(mark);
  expect(worn.text).toContain(worn.page);
  const words = new Set(textsOf(worn.page!));
  expect(textsOf(plain.page!).filter((word) => !words.has(word))).toEqual([]);
  // An unknown design must give back the very same object, not a copy.
  expect(await withDesign(plain, { slug: 'nowhere' })).toBe(plain);
});

test('all pages of a site take the colours of its design', async () => {
  const site = await withDesign(sampleReply(wished('webpage', 'A site for our fair')), { slug: 'evening' });
  expect(site.site).toHaveLength(3);
  for (const { html } of site.site!) expect(html).toContain('--ground: #131211');
});

test('what is built beside a page in a design of other colours looks like it', async () => {
  const plain = sampleReply(wished('document', 'Bees & hedges'));
  const beside = await withDesign(plain, { slug: 'crayons', theme: { colour: 'meadow' } });
  const deck = sampleReply(wished('presentation', 'Bees & hedges'));
  const { page } = await withDesign(deck, { slug: 'crayons' }, beside.page);
  const groundOf = (html: string) => /--primary: ([^;]*)/.exec(html)?.[1];
  expect(groundOf(page!)).toBe(groundOf(beside.page!));
  // Without this the test would also pass if the third argument were ignored and both pages had
  // the design's own colours.
  expect(groundOf(page!)).not.toBe(groundOf((await withDesign(deck, { slug: 'crayons' })).page!));
});
