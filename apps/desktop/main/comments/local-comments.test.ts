/*
 * Runs LocalComments against a real folder under the system's temp directory, so that writing,
 * moving, damaging and removing comment files is exercised on disk. The person and the clock are
 * the module variables `viewer` and `time`, which the instance reads through closures: a test
 * changes who acts, or when, by assigning them between awaited calls. Most expectations go through
 * `shown()`, the list as readers see it, while `read()` is used where raw records matter, such as
 * removal marks and revisions. Copies of a page are played by a second path, and records go
 * between the two with `mergeIn`.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type AuthorKeys, commentAuthorCheck } from '#shared/comments/comment-author.ts';
import { type CommentPerson, type LocalCommentRecord, newRecord } from '#shared/comments/comment-record.ts';
import { LocalStore } from '../workspace/local-store.ts';
import type { CommentDTO } from './comment-view.ts';
import { CommentError, LIST_MAX, LocalComments, type LocalCommentsOptions } from './local-comments.ts';

const PAGE = 'Notes/plan.html';
const ann = { id: 'ann', name: 'Ann' };
const ben = { id: 'ben', name: 'Ben' };

let root: string;
let viewer: CommentPerson | null;
let time: number;
let comments: LocalComments;

beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lumivex-'));
  viewer = ann;
  // The clock stands still unless a test moves it, so revisions grow by the `rev + 1` in `#touch`
  // and can be worked out exactly.
  time = Date.parse('2030-01-01T00:00:00.000Z');
  comments = make();
});
afterEach(() => rmSync(root, { recursive: true }));

/**
 * Needs `root` from `beforeEach`. Given options are spread last and so win over the defaults; a
 * second instance made in the same test works on the same folder.
 */
function make(options: Partial<LocalCommentsOptions> = {}): LocalComments {
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  return new LocalComments({ store, viewer: () => viewer, now: () => time, ...options });
}

/** What a page's readers see: "Ann: Nice [Ben: Yes]". */
async function shown(page = PAGE): Promise<string> {
  // Replies are drawn by the same function, and the default covers a reply that has no list of its
  // own.
  const line = ({ user, body, replies = [] }: CommentDTO): string =>
    `${user.displayName}: ${body}${replies.length ? ` [${replies.map(line).join(', ')}]` : ''}`;
  return (await comments.list(page)).comments.map(line).join(', ');
}

function refusal(status: number, message: string) {
  return Object.assign(new CommentError(status, message), { status });
}

test('what somebody wrote before signing in stays theirs afterwards, and what came with a copy doesn’t become it', async () => {
  const nobody = { id: 'local', name: 'anns-login' };
  viewer = nobody;
  const { id } = await comments.create(PAGE, { body: 'Mine' });
  // `via` is what separates the two records: `#owned` gives Ann those written by `local` that have
  // no `via`. Without it, the second comment would become hers as well.
  const carried = { ...(await comments.read(PAGE)).comments[id]!, id: 'other', body: 'Hers', via: ben };
  await comments.mergeIn(PAGE, { comments: { other: carried } });
  viewer = ann;
  expect(
    (await comments.list(PAGE)).comments.map(({ user, permissions }) => [user.id, permissions.edit]),
  ).toEqual([
    ['ann', true],
    ['local', false],
  ]);
  // The stored author is still `local` here. `#change` puts Ann in its place before the author
  // check runs, and writes the set back with her name.
  await comments.change(PAGE, id, 'edit', { body: 'Still mine' });
  await comments.remove(PAGE, id);
  await expect(comments.remove(PAGE, 'other')).rejects.toThrow('Only the author');
});

test('whoever answers a comment of a private copy before they sign in has written the answer themselves', async () => {
  viewer = ben;
  const { id } = await comments.create(PAGE, { body: 'Is this right?' });
  const carried = { ...(await comments.read(PAGE)).comments[id]!, via: ben };
  await comments.mergeIn('copy.html', { comments: { [id]: carried } });
  viewer = { id: 'local', name: 'anns-login' };
  // The answer is built from its parent's fields, and the parent has `via: ben`. `reply` takes
  // that out first; otherwise the answer would count as brought by Ben, and Ann couldn't take it
  // over or remove it.
  const answer = await comments.reply('copy.html', id, { body: 'It is' });
  viewer = ann;
  expect(await shown('copy.html')).toBe('Ben: Is this right? [Ann: It is]');
  expect(await comments.remove('copy.html', answer.id)).toMatchObject({ success: true });
});

test('a comment or an answer that is sent once more, as no answer came, stands there once', async () => {
  const id = `sent-${'a1'.repeat(12)}`;
  const parent = await comments.create(PAGE, { id, body: 'Nice' });
  // `replace` with a string changes the first match alone, which gives a second id of the same
  // form.
  const reply = { id: id.replace('a', 'b'), body: 'Yes' };
  await comments.reply(PAGE, id, reply);
  // A repeat is recognised by id, author and parent together, and is answered with the stored
  // record instead of a new one.
  expect(await comments.reply(PAGE, id, reply)).toMatchObject({ body: 'Yes' });
  expect(await comments.create(PAGE, { id, body: 'Nice' })).toMatchObject({ id, replies: [{ body: 'Yes' }] });
  expect(parent.id).toBe(id);
  viewer = ben;
  // The same id from another person is no repeat. `freeId` finds it taken and gives Ben's comment
  // a new one, so Ann's isn't overwritten.
  await comments.create(PAGE, { id, body: 'Mine' });
  expect(await shown()).toBe('Ann: Nice [Ann: Yes], Ben: Mine');
});

test('on a page with hundreds of comments, what is said last is there, and the open ones before those that are settled', async () => {
  const records = Array.from({ length: LIST_MAX + 2 }, (_, at) => {
    // One second apart, c0 the oldest and c501 a second before `time`, so that sorting by
    // `createdAt` leaves no ties.
    const day = new Date(time - (LIST_MAX + 2 - at) * 1000).toISOString();
    const record = newRecord({ body: `${at}` }, ben, Date.parse(day));
    return [`c${at}`, { ...record, id: `c${at}`, resolved: at === 1 }];
  });
  await comments.mergeIn(PAGE, { comments: Object.fromEntries(records) });
  await comments.create(PAGE, { body: 'New' });
  const said = (await comments.list(PAGE)).comments.map(({ body }) => body);
  // With the new one there are 503 threads for 500 places. The settled c1 gives way first, then
  // the oldest open ones, c0 and c2, so the list begins with 3.
  expect([said.length, ...said.slice(0, 2), said.at(-1)]).toEqual([LIST_MAX, '3', '4', 'New']);
  // Now c1 and c250 are settled and both give way, which leaves one more to drop: c0. The list
  // begins with 2, although c250 is far newer than that.
  await comments.change(PAGE, 'c250', 'resolve', { resolved: true });
  expect((await comments.list(PAGE)).comments.map(({ body }) => body).slice(0, 2)).toEqual(['2', '3']);
});

test('a comment that is too long is refused whole, so that its writer still has its end', async () => {
  // Exactly the limit is still accepted. The comment must exist, as `reply` and `change` look it
  // up before they check the new body and would answer 404 otherwise.
  const { id } = await comments.create(PAGE, { body: 'x'.repeat(10_000) });
  const long = { body: 'x'.repeat(10_001) };
  const all = [
    comments.create(PAGE, long),
    comments.reply(PAGE, id, long),
    comments.change(PAGE, id, 'edit', long),
  ];
  for (const one of all) await expect(one).rejects.toThrow('10000 characters');
});

test('people answer each other, and change only what they wrote', async () => {
  const { id } = await comments.create(PAGE, { body: ' Nice\u0007 ', anchorElementId: 'e1' });
  viewer = ben;
  time++;
  const answer = await comments.reply(PAGE, id, { body: 'Yes' });
  // The answer takes its anchor from the comment that it belongs to; Ben sent none.
  expect(answer).toMatchObject({ parentCommentId: id, anchorElementId: 'e1', permissions: { edit: true } });
  expect(await shown()).toBe('Ann: Nice [Ben: Yes]');

  // Answers go one level deep: an answer as parent is refused with the same words as an unknown
  // id.
  await expect(comments.reply(PAGE, answer.id, { body: 'No' })).rejects.toThrow(
    refusal(404, 'Comment not found'),
  );
  for (const [what, message] of [
    ['edit', 'Only the author can edit a comment'],
    ['summary', 'Only the author can change this'],
  ] as const) {
    await expect(comments.change(PAGE, id, what, { body: 'x' })).rejects.toThrow(refusal(403, message));
  }
  await expect(comments.remove(PAGE, id)).rejects.toThrow(refusal(403, 'Only the author can delete a comment'));
  // Settling is open to whoever is signed in, not just to the author, and the value sent is turned
  // into a boolean.
  expect(await comments.change(PAGE, id, 'resolve', { resolved: 1 })).toMatchObject({ resolved: true });

  viewer = null;
  await expect(comments.create(PAGE, { body: 'x' })).rejects.toThrow(refusal(401, 'Sign in to comment'));
  expect(await shown()).toBe('Ann: Nice [Ben: Yes]');

  viewer = ann;
  // Ben's answer goes along, though Ann didn't write it: the author check is made for the top
  // comment alone.
  expect(await comments.remove(PAGE, id)).toEqual({ success: true, id });
  expect(await shown()).toBe('');
  // The list hides removed comments, but their records stay in the file with an empty body, so
  // that a merge can carry the removal to copies.
  const marks = Object.values((await comments.read(PAGE)).comments);
  expect(marks.map(({ deleted, body }) => [deleted, body])).toEqual([
    [true, ''],
    [true, ''],
  ]);
  await expect(comments.change(PAGE, id, 'resolve', {})).rejects.toThrow('Comment not found');
});

test('each change makes a newer state, also within one millisecond', async () => {
  const { id } = await comments.create(PAGE, { body: 'a' });
  await comments.change(PAGE, id, 'edit', { body: 'b' });
  await comments.change(PAGE, id, 'reanchor', { anchorElementId: 'e2' });
  const record = (await comments.read(PAGE)).comments[id]!;
  // Created at `time`, edited at `time + 1`, re-anchored at `time + 2`: when the clock hasn't
  // moved on, the revision is still raised by one, and `updatedAt` is derived from it.
  expect(record).toMatchObject({ rev: time + 2, updatedAt: '2030-01-01T00:00:00.002Z', anchorElementId: 'e2' });
});

test('reactions are counted, most first, and taken back by giving them again', async () => {
  const { id } = await comments.create(PAGE, { body: 'a' });
  // The viewer is read when the queued step runs, not at the call. These calls must be awaited one
  // by one, or an earlier reaction would be given in a later person's name.
  const react = (person: CommentPerson, emoji: string) => {
    viewer = person;
    return comments.change(PAGE, id, 'reaction', { emoji });
  };
  await react(ann, '👍');
  await react(ann, '🎉');
  // The spaces are trimmed, so this counts with Ann's 🎉, and an empty name is shown as "Someone".
  // `mine` is true for the person who reacted last, as they are the viewer.
  expect((await react({ id: 'x', name: '' }, ' 🎉 ')).reactions).toEqual([
    { emoji: '🎉', count: 2, mine: true, sample: ['Ann', 'Someone'] },
    { emoji: '👍', count: 1, mine: false, sample: ['Ann'] },
  ]);
  expect((await react(ann, '🎉')).reactions.map(({ count }) => count)).toEqual([1, 1]);
  await expect(react(ann, '  ')).rejects.toThrow(refusal(400, 'emoji is required'));
});

test('a comment is detached when all its elements have gone, and never by a page that says nothing', async () => {
  const ids = Array.from({ length: 60 }, (_, n) => `e${n}`);
  const many = await comments.create(PAGE, { body: 'many', anchorElementIds: ids, anchorMode: 'other' });
  const one = await comments.create(PAGE, { body: 'one', anchorElementId: 'e1' });
  await comments.create(PAGE, { body: 'about the page' });
  expect([many.anchorElementIds?.length, many.anchorMode]).toEqual([50, 'CONTAINER']);
  expect(await comments.reconcile(PAGE, [])).toEqual({ reconciled: true, detachedCount: 0, prunedCount: 0 });
  // Of the 60 ids e0 to e49 were kept, so the long comment still has its last element. The one on
  // e1 has lost its place, the one about the page has none to lose, and 7 is ignored as it isn't a
  // string.
  expect(await comments.reconcile(PAGE, ['e49', 7])).toMatchObject({ detachedCount: 1 });
  expect((await comments.read(PAGE)).comments[one.id]!.isDetached).toBe(true);
  expect(await comments.change(PAGE, one.id, 'reanchor', { anchorElementId: 'e5' })).toMatchObject({
    isDetached: false,
  });
  // Both anchored comments are counted: the one moved to e5 was attached again and loses its place
  // a second time.
  expect(await comments.reconcile(PAGE, ['new'])).toMatchObject({ detachedCount: 2 });
  // Re-anchoring clears the old list of ids. Were it kept, it would be looked at before `new`, and
  // the comment would be detached again. The other one is detached already and isn't counted
  // twice.
  await comments.change(PAGE, many.id, 'reanchor', { anchorElementId: 'new' });
  expect(await comments.reconcile(PAGE, ['new'])).toMatchObject({ detachedCount: 0 });
});

test('comments follow their pages', async () => {
  // The third folder begins with the same letters as `Notes` but isn't inside it, so a plain
  // prefix match would move it by mistake.
  for (const page of [PAGE, 'Notes/Old/a.html', 'Notes and more/b.html'])
    await comments.create(page, { body: page });
  await comments.moved('Notes', 'Ideas');
  expect(await shown('Ideas/plan.html')).toBe(`Ann: ${PAGE}`);
  expect(await shown('Ideas/Old/a.html')).toBe('Ann: Notes/Old/a.html');
  expect(await shown('Notes and more/b.html')).toBe('Ann: Notes and more/b.html');
  expect(await shown()).toBe('');
  await comments.removed('Ideas');
  expect(readdirSync(join(root, '.lumivex/comments'))).toHaveLength(1);
});

test('a damaged file is shown as empty and set aside before it is written over', async () => {
  await comments.create(PAGE, { body: 'a' });
  const folder = join(root, '.lumivex/comments');
  const [file] = readdirSync(folder);
  // JSON that breaks off in the middle, as after an interrupted write.
  writeFileSync(join(folder, file!), '{"v":1,"comm');
  expect(await shown()).toBe('');
  await comments.create(PAGE, { body: 'b' });
  expect(await shown()).toBe('Ann: b');
  const aside = readdirSync(folder).find((name) => name.includes('.damaged-'));
  expect(readFileSync(join(folder, aside!), 'utf8')).toBe('{"v":1,"comm');
});

test('comments that are turned off stay, and take nothing new, also where the page goes', async () => {
  const { id } = await comments.create(PAGE, { body: 'Nice' });
  await comments.setOpen(PAGE, false);
  // Whether comments are open is stored with the set, and `moved` changes nothing but the page's
  // path in it.
  await comments.moved('Notes', 'Plans');
  const page = 'Plans/plan.html';
  const off = refusal(403, 'Comments are turned off for this page');
  await expect(comments.create(page, { body: 'More' })).rejects.toThrow(off);
  await expect(comments.reply(page, id, { body: 'More' })).rejects.toThrow(off);
  const list = await comments.list(page);
  expect(list).toMatchObject({
    commentsWorkspaceEnabled: false,
    comments: [{ permissions: { reply: false } }],
  });
  await comments.setOpen(page, true);
  await comments.reply(page, id, { body: 'Yes' });
  expect(await shown(page)).toBe('Ann: Nice [Ann: Yes]');
});

test('of two states of a comment the newer one stays; what is none is left out', async () => {
  const { id } = await comments.create(PAGE, { body: 'mine' });
  const mine = (await comments.read(PAGE)).comments[id]!;
  const other = { ...mine, id: 'lc_other', body: 'theirs' };
  // Records are stored under their own `id`; the keys a to e have no meaning. The first loses to
  // the kept state, as its revision is 1.
  await comments.mergeIn(PAGE, {
    comments: {
      a: { ...mine, body: 'older', rev: 1 },
      b: other,
      c: { id: '__proto__' },
      d: { ...other, rev: 1e300 },
      e: null,
    },
  });
  expect(await shown()).toBe('Ann: mine, Ann: theirs');
  await comments.mergeIn(PAGE, { comments: { [id]: { ...mine, body: 'newer', rev: mine.rev + 1 } } });
  expect(await shown()).toBe('Ann: newer, Ann: theirs');
});

test('whoever settles a comment elsewhere brings back neither its old words nor one that was removed', async () => {
  const copy = 'Copies/Plan.html';
  const { id } = await comments.create(PAGE, { body: 'April' });
  const gone = await comments.create(PAGE, { body: 'Never mind' });
  const travel = async (from: string, to: string) => comments.mergeIn(to, await comments.read(from));
  await travel(PAGE, copy);
  await comments.change(PAGE, id, 'edit', { body: 'May' });
  await comments.remove(PAGE, gone.id);
  // Two changes each bring the copy to `time + 2`, ahead of the edit and the removal at `time +
  // 1`. By revision alone, April and the removed comment would come back. `saidAt`, set by editing
  // and removing, lets the original's words and its mark win, while `settledAt` takes the settling
  // from the copy.
  for (const one of [id, gone.id]) {
    await comments.change(copy, one, 'reaction', { emoji: '👍' });
    await comments.change(copy, one, 'resolve', { resolved: true });
  }
  // Both ways, from the states that they have now.
  const there = await comments.read(copy);
  await travel(PAGE, copy);
  await comments.mergeIn(PAGE, there);
  for (const page of [PAGE, copy]) {
    const { comments: left } = await comments.list(page);
    expect(left.map(({ body, resolved }) => [body, resolved])).toEqual([['May', true]]);
  }
});

test('a comment that was settled stays so when somebody gives it a smile elsewhere', async () => {
  const copy = 'Copies/Plan.html';
  const { id } = await comments.create(PAGE, { body: 'April' });
  await comments.mergeIn(copy, await comments.read(PAGE));
  await comments.change(PAGE, id, 'resolve', { resolved: true });
  await comments.change(copy, id, 'reaction', { emoji: '👍' });
  // The second reaction puts the copy at `time + 2`, above the settled state at `time + 1`. With
  // one, the revisions would be equal, and the page would keep its own state without the reaction.
  await comments.change(copy, id, 'reaction', { emoji: '🎉' });
  await comments.mergeIn(PAGE, await comments.read(copy));
  await comments.mergeIn(copy, await comments.read(PAGE));
  for (const page of [PAGE, copy]) {
    const [comment] = (await comments.list(page)).comments;
    expect([comment?.resolved, comment?.reactions.length]).toEqual([true, 2]);
  }
  // Reopening sets `settledAt` too, so the later decision wins in either direction.
  await comments.change(copy, id, 'resolve', { resolved: false });
  await comments.mergeIn(PAGE, await comments.read(copy));
  expect((await comments.list(PAGE)).comments[0]?.resolved).toBe(false);
});

test('words that were rewritten stay their author’s, whoever claims them in a copy', async () => {
  const { id } = await comments.create(PAGE, { body: 'April' });
  const { [id]: old } = (await comments.read(PAGE)).comments;
  await comments.change(PAGE, id, 'edit', { body: 'May' });
  // The claim is the newer state by far, but its words are from before the edit, so May stays.
  // Author and creation time are taken together with the words, never from the other side.
  const claimed = { ...old!, author: ben, createdAt: new Date(0).toISOString(), rev: old!.rev + 1000 };
  await comments.mergeIn(PAGE, { comments: { [id]: claimed } });
  const { [id]: now } = (await comments.read(PAGE)).comments;
  expect(now).toMatchObject({ body: 'May', author: ann, createdAt: old!.createdAt });
});

test('nobody can keep an author’s later words from a copy', async () => {
  const copy = 'Copies/Plan.html';
  const { id } = await comments.create(PAGE, { body: 'April' });
  const { [id]: first } = (await comments.read(PAGE)).comments;
  // `#joined` lets the greater `saidAt` win, so a mark this far ahead would hold April against May
  // at `time + 1`. The expectation is met when such a value is gone before the two states are
  // compared.
  await comments.mergeIn(copy, { comments: { [id]: { ...first, saidAt: Number.MAX_SAFE_INTEGER } } });
  await comments.change(PAGE, id, 'edit', { body: 'May' });
  await comments.mergeIn(copy, await comments.read(PAGE));
  expect(await shown(copy)).toBe('Ann: May');
});

describe('who wrote it', () => {
  const keys: AuthorKeys = {
    boundUserId: () => 'ann',
    recordBytes: (record) => Buffer.from(record.body),
    // Signatures are readable text here, such as "ann-key signs a". They cover the body alone, so
    // a new body no longer matches an old signature, while settling a comment leaves it valid.
    verifySignature: (key, bytes, signature) => signature === `${key} signs ${Buffer.from(bytes)}`,
    peek: (id) => (id === 'ann' ? { signPublicKey: 'ann-key' } : null),
    pinnedSignKeys: new Map([['ben', new Set(['ben-key'])]]),
  };

  // The columns are the case, the author, the signing key or null for none, who brought the
  // comment, and the name that readers see. Being brought by somebody helps a stranger, who is
  // then shown with "via", but not a person whose pinned key is another one.
  test.each<[string, CommentPerson, string | null, CommentPerson | undefined, string]>([
    ['my own key', ann, 'ann-key', undefined, 'Ann'],
    ['another key under my name', ann, 'ben-key', undefined, 'Ann (unverified)'],
    ['a pinned key', ben, 'ben-key', undefined, 'Ben'],
    ['another key than the pinned one', ben, 'new-key', ann, 'Ben (unverified)'],
    ['a stranger, brought by Ben', { id: 'cy', name: 'Cy' }, 'cy-key', ben, 'Cy · via Ben'],
    ['a stranger', { id: 'cy', name: 'Cy' }, 'cy-key', undefined, 'Cy (unverified)'],
    ['no signature', ben, null, undefined, 'Ben (unverified)'],
  ])('%s', async (_what, author, key, via, name) => {
    viewer = author;
    const signer = (record: LocalCommentRecord): LocalCommentRecord =>
      key ? { ...record, via, sig: { by: key, sig: `${key} signs ${record.body}` } } : record;
    comments = make({ signer, verify: commentAuthorCheck(keys) });
    const { id } = await comments.create(PAGE, { body: 'a' });
    expect(await shown()).toBe(`${name}: a`);
    // Signing covers the words: an edit is signed anew, a resolved comment keeps its signature.
    await comments.change(PAGE, id, 'edit', { body: 'b' });
    await comments.change(PAGE, id, 'resolve', { resolved: true });
    // Had the edit kept "ben-key signs a", it wouldn't match the body b, and Ben's pinned case
    // would turn into "(unverified)".
    expect(await shown()).toBe(`${name}: b`);
  });
});

test('what goes for good one after the other has only its own comments read', async () => {
  for (let at = 0; at < 20; at++) await comments.create(`Old/${at}/plan.html`, { body: `${at}` });
  // Done before counting starts, so what this first removal reads isn't held against the others.
  await comments.removed('Old/0');
  const read = vi.spyOn(JSON, 'parse');
  for (let at = 1; at < 19; at++) await comments.removed(`Old/${at}`);
  // Eighteen removals leave room for about two reads each. Reading all the files that are left
  // every time would take 19 + 18 + … + 2 = 189.
  expect(read.mock.calls.length).toBeLessThan(40);
  read.mockRestore();
  expect([await shown('Old/18/plan.html'), await shown('Old/19/plan.html')]).toEqual(['', 'Ann: 19']);
});
