// Mentions, the text of posts as HTML, and how old they are.
import { expect, test, vi } from 'vitest';
import { EVERYONE } from '#shared/service/posts.ts';
import type { WorkspaceMember } from '#shared/service/workspace-admin.ts';
import { activeMentions, mentionChoices, mentionQueryAt } from './mentions.ts';
import { renderBodyHtml } from './post-html.ts';
import { relativeTime, roleLabel } from './post-words.ts';

/**
 * Checks the plain functions behind posts, mostly with tables of input and expected result: which
 * mentions count, what HTML a text becomes, whom a typed name finds, and how ages and roles are
 * worded. No page or service is needed, and the age test brings its own clock and translator.
 */
const ALL = { id: EVERYONE, label: EVERYONE };
const BEN = { id: 'ben', label: 'Ben' };
const BEN_O = { id: 'ben-o', label: 'Ben O’Hara <b>' };

test.each([
  ['@Ben come', [BEN, ALL, BEN], ['ben']],
  ['come', [BEN], []],
  ['@Channel, come', [null, { id: '', label: 'come' }, ALL], [EVERYONE]],
  ['x@everyone @@everyone @everyones', [ALL], []],
  ['(@everyone)', [BEN, ALL], [EVERYONE]],
])('in “%s”', (body, picked, ids) => expect(activeMentions(picked, body).map(({ id }) => id)).toEqual(ids));

/** Without styles; "|" stands around a chip, "!" before a strong one. */
const plain = (body: string, mentions = [BEN, BEN_O, ALL]) =>
  renderBodyHtml(body, mentions, 'ben')
    .replace(/<span class="lx-mention" style="[^"]*--ds-accent\)[^"]*">(.*?)<\/span>/g, '|!$1|')
    .replace(/<span class="lx-mention" style="[^"]*">(.*?)<\/span>/g, '|$1|')
    .replace(/ (?:style|target|rel)="[^"]*"/g, '');
/**
 * A link as it looks once plain has removed its style, target and rel.
 */
const link = (address: string) => `<a href="${address}">${address}</a>`;

test.each([
  ['<img src=x onerror="a()"> & \'b\'', '&lt;img src=x onerror=&quot;a()&quot;&gt; &amp; &#39;b&#39;'],
  ['@Ben O’Hara <b>, @Ben and @everyone', '|@Ben O’Hara &lt;b&gt;|, |!@Ben| and |!@everyone|'],
  ['(see https://x.test/a?b=1&c=2).', `(see ${link('https://x.test/a?b=1&amp;c=2')}).`],
  [
    '"https://x.test/q" <https://x.test>',
    `&quot;${link('https://x.test/q')}&quot; &lt;${link('https://x.test')}&gt;`,
  ],
  ['https://x.test/a*b*c/@Ben', link('https://x.test/a*b*c/@Ben')],
  ['**go to https://x.test** *now*', `<b>go to ${link('https://x.test')}</b> <i>now</i>`],
  ['*a\nb **c** d', '*a<br>b <b>c</b> d'],
  ['2 * 3 * 4 = 2*3*4', '2 * 3 * 4 = 2*3*4'],
  ['\uE0000\uE000 \uE000M0\uE000 @Ben', '0 M0 |!@Ben|'],
  ['javascript:alert(1) http://', 'javascript:alert(1) http://'],
])('%j as HTML', (body, html) => expect(plain(body)).toBe(html));

test.each([
  ['Hi @', '|', ''],
  ['Hi @ben o', '|', 'ben o'],
  ['@b', '|en', 'b'],
  ['ada@ben', '|', null],
  ['@ ben', '|', null],
  ['@ben\n', '|', null],
  ['', '|@ben', null],
])('at the caret in “%s%s” somebody is typing %j', (before, after, text) =>
  expect(mentionQueryAt(before + after, before.length)?.text ?? null).toBe(text),
);

test('people are found by any of their names, and everybody comes last', () => {
  const members = ['Ada Lindqvist', 'Ben Okafor', 'Élodie Benoit'].map((displayName, place) => ({
    id: String(place),
    displayName,
  })) as WorkspaceMember[];
  const found = (text: string) => mentionChoices(text, members).map(({ label }) => label);
  expect(found('')).toEqual(['Ada Lindqvist', 'Ben Okafor', 'Élodie Benoit', EVERYONE]);
  // Letter case and accents don't matter, and the start of any name will do: "BEN" finds Benoit,
  // and "el" below finds Élodie.
  expect(found('BEN')).toEqual(['Ben Okafor', 'Élodie Benoit']);
  expect(found('el')).toEqual(['Élodie Benoit']);
  // The start of "channel" also offers everybody, under the one label.
  expect(found('ch')).toEqual([EVERYONE]);
});

// Ages are cut, not rounded: 90 minutes are 1 hour, and 30 hours are 1 day. A time in the future
// counts as just now.
test.each([
  [-5, 'justNow'],
  [0.9, 'justNow'],
  [59, 'minutesShort 59'],
  [90, 'hoursShort 1'],
  [30 * 60, 'daysShort 1'],
  [Number.NaN, ''],
])('%d minutes ago', (minutes, said) => {
  const now = Date.parse('2026-05-01T12:00:00Z');
  // "soon" is no date, so its age is NaN and the text stays empty.
  const time = Number.isNaN(minutes) ? 'soon' : new Date(now - minutes * 60_000).toISOString();
  // Gives back the end of the key and the number, so a row shows both the unit and the count that
  // were chosen.
  const t = vi.fn((key: string, { n = '' } = {}) => `${key.replace('workspacePosts.time.', '')} ${n}`.trim());
  expect(relativeTime(time, t, now)).toBe(said);
});

test('a role is named in any letter case, and an unknown one isn’t', () => {
  // GUEST isn't among the known roles, so it gives null just as a missing role does.
  expect(['OWNER', 'viewer', 'GUEST', null].map(roleLabel)).toEqual([
    ...['workspacePosts.role.owner', 'workspacePosts.role.viewer', null, null],
  ]);
});
