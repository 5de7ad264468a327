/*
 * Checks the small functions behind the admin report tables: summaries of tickets, links to what
 * was reported, short ages and addresses, and the edits of the repair panel. Tables of input and
 * expected output cover the variants, with null where no link can be made.
 */
import { expect, test, vi } from 'vitest';
import type { TicketRecord } from '#shared/service/admin/tickets.ts';
import { editsToSend } from './repair-edits.ts';
import { commentDeepLink, moderationLink } from './row-links.ts';
import { ago, shortUrl } from './short-age.ts';
import { accountManagementLink, deepLinkFor, summaryFor } from './ticket-links.ts';

/**
 * The path begins with the workspace's slug and holds spaces and a question mark, so AT_PAGE shows
 * both that the slug isn't repeated and that each part is encoded.
 */
const PAGE = { filePath: 'my team/Notes/Q1 plan?.html', folder: { workspace: { slug: 'my team' } } };
const AT_PAGE = '/app/my%20team/Notes/Q1%20plan%3F.html';

test.each<[Partial<TicketRecord>, string]>([
  [{ kind: 'BUG', metadata: { url: '' } }, '(bug)'],
  [{ kind: 'COMMENT_REPORT', metadata: { reason: 'spam' } }, 'reason: spam'],
  [{ kind: 'SUPPORT' }, '(support)'],
  [{ kind: 'PAGE_REPORT' }, '1 open · last: —'],
  [{ kind: 'PAGE_REPORT', metadata: { openReports: 0, held: true } }, '0 open · last: — · held'],
  [{ kind: 'AI_OUTPUT_REPORT' }, 'ai · —'],
  [{ kind: 'MODERATION_FLAG', sourceType: 'Page' }, 'page · —'],
  [{ kind: 'MODERATION_FLAG', sourceType: 'Page', metadata: { reasons: ['a', 'b'] } }, 'page · a, b'],
  [{ kind: 'NEW' }, '—'],
])('%o reads %s', (ticket, line) => {
  expect(summaryFor(ticket as TicketRecord)).toBe(line);
});

// A Comment takes its id from sourceId, where s&1 becomes s%261. A CommentReport takes it from the
// comment in its detail, and without that id there is no link.
test.each<[string, TicketRecord['sourceDetail'], string | null]>([
  ['Bug', { publicId: 'BUG-1' }, '/support/bugs/BUG-1'],
  ['SupportTicket', { publicId: 'T-1' }, '/support/T-1'],
  ['Workspace', { slug: 'a b' }, '/app/a%20b'],
  ['Page', PAGE, AT_PAGE],
  ['Comment', { page: PAGE }, `${AT_PAGE}?comment=s%261`],
  ['CommentReport', { comment: { id: 'c1', page: PAGE } }, `${AT_PAGE}?comment=c1`],
  ['CommentReport', { comment: { page: PAGE } }, null],
  ['Page', null, null],
  ['ChatMessage', { publicId: 'x' }, null],
])('%s with %o leads to %s', (sourceType, sourceDetail, link) => {
  expect(deepLinkFor({ sourceType, sourceId: 's&1', sourceDetail })).toBe(link);
});

// The email is trimmed and encoded. One without an @, one marked as unverified, or a Page as the
// source gives null.
test.each<[string, TicketRecord['sourceDetail'], string | null]>([
  [
    'Bug',
    { reporterEmail: ' a+b@x.test ' },
    'email=a%2Bb%40x.test&reasonKind=support_ticket&reasonDetails=T+1',
  ],
  [
    'CommentReport',
    { reporter: { email: 'a@x' } },
    'email=a%40x&reasonKind=content_moderation&reasonDetails=T+1',
  ],
  ['SupportTicket', { email: 'a@x', replyToVerified: false }, null],
  ['Bug', { reporterEmail: 'nobody' }, null],
  ['Page', { email: 'a@x' }, null],
])('whoever is behind %s with %o is found by %s', (sourceType, sourceDetail, query) => {
  const link = accountManagementLink({ publicId: 'T 1', sourceType, sourceId: '', sourceDetail });
  expect(link).toBe(query && `/sys-admin/account-management?${query}`);
});

test('rows lead to their comment, page or workspace', () => {
  const comment = { id: 'c1', pageFilePath: '~/veskarune/team/Notes/Q1 plan' };
  expect(commentDeepLink({ comment, workspace: { slug: 'team' } })).toBe(
    '/app/team/Notes/Q1%20plan?comment=c1',
  );
  expect(commentDeepLink({ comment })).toBeNull();
  const facts = { publicId: '', status: 'OPEN', why: '', createdAt: '' } as const;
  // Only the first “team/” is the workspace's; the second is a folder and has to stay.
  const page = { ...facts, type: 'page', workspaceSlug: 'team', filePath: 'team/team/a' } as const;
  expect(moderationLink(page)).toBe('/app/team/team/a');
});

test.each([
  [59, '59m'],
  [60, '1h'],
  [23 * 60 + 59, '23h'],
  [24 * 60, '1d'],
  [47 * 60, '1d'],
])('%i minutes are %s', (minutes, age) => {
  // The clock stands `minutes` after the epoch and the report is from the epoch itself, so its age
  // is exactly that. 47 hours give 1d: ages are rounded down.
  vi.useFakeTimers({ now: minutes * 60_000 });
  expect(ago(new Date(0).toISOString())).toBe(age);
  vi.useRealTimers();
});

test('addresses are short', () => {
  // Scheme, query and hash go, and the path is cut to 40 characters: the slash and 39 letters.
  expect(shortUrl(`https://x.test:1/${'a'.repeat(50)}?q#h`)).toBe(`x.test:1/${'a'.repeat(39)}`);
  expect(shortUrl(`/app/${'a'.repeat(70)}`)).toHaveLength(60);
});

test.each([
  ['', '', /non-empty "find"/],
  [' ', '', [{ find: ' ', replace: 'b' }]],
  ['a', ' 3 ', [{ find: 'a', replace: 'b', count: 3 }]],
  ['a', 'all', /whole number/],
  ['a', '0', /whole number/],
])('find %j, count %j', (find, count, sent) => {
  // The first edit has nothing to find and has to be left out. Where the second has nothing
  // either, no edit remains and the message is expected.
  const made = editsToSend([
    { find: '', replace: 'x', count: '' },
    { find, replace: 'b', count },
  ]);
  if (sent instanceof RegExp) expect(made).toMatch(sent);
  else expect(made).toEqual(sent);
});
