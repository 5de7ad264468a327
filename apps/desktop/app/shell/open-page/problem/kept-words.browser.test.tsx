import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { openDraftShelf } from '../../../drive/files/drafts/draft-shelf.ts';
import { clearDraft, loadDrafts, persistDraft, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { OpenProblemScreen } from './open-problem-screen.tsx';

test('what was written in a page that is gone can be made a page again', async () => {
  await loadDrafts(openDraftShelf);
  persistDraft('ws/Plans/lost.html', '<p>My words</p>');
  const written: unknown[] = [];
  let answer: object = { success: false, status: 500, error: 'no' };
  window.veskarune = {
    writeFile: async (...given: unknown[]) => {
      written.push(given.slice(0, 2));
      return answer;
    },
    readFile: async () => ({ success: true, content: '<p>My words</p>' }),
  } as never;
  vi.stubGlobal('fetch', async () => Response.json({}, { status: 404 }));
  const problem = { kind: 'notfound', filePath: 'ws/Plans/lost.html', fileName: 'lost.html' } as const;
  const screen = await render(<OpenProblemScreen problem={problem} />);
  await screen.getByRole('button', { name: 'Make a page of it' }).click();
  await expect.element(screen.getByText('couldn’t be saved yet', { exact: false })).toBeVisible();
  expect(readDraft(problem.filePath)).not.toBeNull();
  answer = { success: true };
  await screen.getByRole('button', { name: 'Make a page of it' }).click();
  await expect.poll(() => readDraft(problem.filePath)).toBeNull();
  expect(written.at(-1)).toEqual([problem.filePath, '<p>My words</p>']);
  clearDraft(problem.filePath);
  vi.unstubAllGlobals();
});
