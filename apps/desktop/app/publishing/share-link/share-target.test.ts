/*
 * Pins down the rules for choosing what a link is made for, without a page or a service. Paths are
 * turned into a target and its explaining text, then `startingShare` runs against a made-up
 * `read`, and last come the rules for joining added and typed addresses.
 */
import { expect, test } from 'vitest';
import type { ShareLink } from '#shared/service/sharing.ts';
import { recipientsOf } from './published-recipients.ts';
import { type ShareTarget, shareExplainKey, shareTargetForPath, startingShare } from './share-target.ts';

test.each([
  ['ws', null],
  ['ws/project/index.html', 'folder project, or file project: explainFolderPage'],
  ['/ws/project/notes.pdf', 'folder project, or file notes.pdf: explainFolder'],
  ['ws/notes.pdf', 'file notes.pdf: explainFile'],
  ['ws/page.htm', 'file page: explain'],
  ['ws/index.html', 'file index: explain'],
  ['ws/.chat/thread/page.html', 'file page: explain'],
  ['ws/README', 'file README: explainFile'],
  ['ws/project/archive.7z', 'folder project, or file archive.7z: explainFolder'],
])('a link to %s is for %s', (path, wanted) => {
  const target = shareTargetForPath(path);
  const { kind, name, alternative } = target ?? {};
  const other = alternative ? `, or ${alternative.kind} ${alternative.name}` : '';
  // A null target stays null through `&&`, which is what the row for the bare workspace expects.
  // Otherwise target, alternative and text key are joined into one string, so a row checks all
  // three.
  expect(target && `${kind} ${name}${other}: ${shareExplainKey(target).replace('shareLink.', '')}`).toBe(
    wanted,
  );
});

/** What the service says of the folder and of its page: a link, none, or a refusal. */
test.each([
  ['link', 'link', 'folder link'],
  [null, 'link', 'file link'],
  [null, null, 'folder null'],
  [null, 500, 'folder null'],
  [403, 'link', 'file link'],
  [403, null, 'file null'],
  [403, 500, 500],
  [500, 'link', 500],
] as const)('with %j for the folder and %j for its page, it starts from %j', async (folder, file, wanted) => {
  const read = async ({ kind }: ShareTarget): Promise<ShareLink | null> => {
    const answer = kind === 'folder' ? folder : file;
    // A number in the table stands for a refusal with that status, thrown as a plain object. Null
    // is a proper answer: no link yet.
    if (typeof answer === 'number') throw { status: answer };
    return answer as never;
  };
  // The path gives the folder as target with its page as alternative, so both reads can come into
  // play. A rejection turns into its bare status, as in the row 403, 500, which ends in 500: the
  // folder is forbidden, and the error of the page gets through.
  const started = await startingShare(shareTargetForPath('ws/project/index.html')!, read).then(
    ({ target, link }) => `${target.kind} ${link}`,
    ({ status }) => status,
  );
  expect(started).toBe(wanted);
});

test('an address that is typed and not added yet goes along, and none goes twice', () => {
  expect(recipientsOf(['a@x.test'], '  B@X.test ')).toEqual(['a@x.test', 'b@x.test']);
  expect(recipientsOf(['a@x.test'], 'A@x.test')).toEqual(['a@x.test']);
  expect([recipientsOf([], 'nobody'), recipientsOf(['a@x.test'], '')]).toEqual([[], ['a@x.test']]);
});
