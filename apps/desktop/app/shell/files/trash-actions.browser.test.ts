// What a person does in the trash touches only what they saw there.
import { afterEach, expect, test, vi } from 'vitest';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { loadDrafts, persistDraft, readDraft } from '../../drive/files/drafts/page-draft.ts';
import { handleEmptyTrash } from './empty-trash.ts';
import { removing } from './follow-item.ts';
import { handleRestoreItem } from './restore-item.ts';
import { changeTree } from './tree/folder-tree.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

test('unsaved words come back with their own page, not with another one of its folder', async () => {
  await loadDrafts();
  const pages = ['ws/Fair/Plan.html', 'ws/Fair/Budget.html'];
  // Both pages of the folder get a draft and then go through removing, so two sets of unsaved
  // words wait under the same folder.
  for (const page of pages) {
    persistDraft(page, 'unsaved');
    await removing(page, async () => true);
  }
  // The answer tells the page apart from its folder: itemPath is where it was, restoredTo is its
  // new place under another name.
  vi.stubGlobal('fetch', async () =>
    Response.json({ itemPath: pages[0], restoredTo: 'ws/Fair/Plan (2).html' }),
  );
  // The trash names the folder that the page lay in.
  await handleRestoreItem('ws/.trash/u-ada-7-Fair', { skipConfirm: true });
  // The new place is read first, then the two old ones. Only Plan's words return, under the new
  // name; Budget was not restored, so its words stay away.
  const words = ['ws/Fair/Plan (2).html', ...pages].map((page) => readDraft(page)?.content);
  expect(words).toEqual(['unsaved', undefined, undefined]);
});

test('the service hears up to when the person has seen the trash that they empty', async () => {
  const tree = ['u-ada-7-Fair', 'u-ben-12-Old.html'].map((name) => ({ name, type: 'folder' as const }));
  changeTree(() => ({ folders: [{ name: '.trash', path: 'ws/.trash', tree }] as never }));
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(String(address));
    return Response.json({ success: true });
  });
  // Not awaited yet: the call waits for the answer to its question, which is given on the next
  // line. That line is tried again until the question is there.
  const emptying = handleEmptyTrash('ws/.trash');
  await vi.waitFor(() => currentNotices().questions[0]!.answer(''));
  await emptying;
  // Of the numbers in the two names, 7 and 12, the request carries the larger.
  expect(asked[0]).toMatch(/\/trash\/empty\/ws\?until=12$/);
});
