/*
 * Covers the two ways in which a draft becomes a page again: on the problem screen when its page
 * is gone, and through KeptWords when the page may now only be read. Both tests put a draft on the
 * real shelf, replace the desktop bridge and fetch, press the button and wait until the draft has
 * been cleared. A cleared draft is the sign that the words have arrived elsewhere.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { allWorkspaces, type WorkspaceSummary } from '../../../core/workspace/active-workspace.ts';
import { openDraftShelf } from '../../../drive/files/drafts/draft-shelf.ts';
import { clearDraft, loadDrafts, persistDraft, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { KeptWords } from './kept-words.tsx';
import { OpenProblemScreen } from './open-problem-screen.tsx';

test('what was written in a page that is gone can be made a page again', async () => {
  await loadDrafts(openDraftShelf);
  persistDraft('ws/Plans/lost.html', '<p>My words</p>');
  const written: unknown[] = [];
  // The stub reads this variable at each call, so changing it later lets the second press succeed
  // on the same screen.
  let answer: object = { success: false, status: 500, error: 'no' };
  window.veskarune = {
    writeFile: async (...given: unknown[]) => {
      // Only path and content are compared, so the remaining arguments are dropped.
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
  // A failed write must leave the draft in place, as it is the only copy of the words. Status 500
  // isn't among those that lead to an own page, so the error comes back as the failure text.
  expect(readDraft(problem.filePath)).not.toBeNull();
  answer = { success: true };
  await screen.getByRole('button', { name: 'Make a page of it' }).click();
  await expect.poll(() => readDraft(problem.filePath)).toBeNull();
  expect(written.at(-1)).toEqual([problem.filePath, '<p>My words</p>']);
  clearDraft(problem.filePath);
  vi.unstubAllGlobals();
});

test('what a page didn’t take from somebody who may only read it now becomes a page of their own', async () => {
  const path = 'team/Plans/plan.html';
  const saved = '<body><p data-lumivex-ele-id="a">Ours</p></body>';
  const mine = saved.replace('Ours', 'Ours, and mine');
  await loadDrafts(openDraftShelf);
  persistDraft(path, mine, saved);
  allWorkspaces.set([{ id: 'p', slug: 'ada', kind: 'PERSONAL', role: 'OWNER' } as WorkspaceSummary]);
  const sent: object[] = [];
  // At first the file holds just what the draft holds, so there is nothing to offer. Later it is
  // set to the saved text, which lacks ", and mine", and the button appears.
  let inFile = mine;
  window.veskarune = {
    readFile: async () => ({ success: true, content: inFile, permissions: { write: true } }),
    createFolder: async () => ({ success: true, folderPath: 'ada/plan' }),
    importFolder: async () => ({ success: true, tree: [] }),
  } as never;
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    // Wrapping the body in a Response reads it as JSON whatever form it was sent in. Requests
    // without a body are answered but not recorded.
    if (body) sent.push({ address, ...(await new Response(body).json()) });
    return Response.json({ filePath: 'ada/plan/index.html' });
  });
  const nothing = await render(<KeptWords filePath={path} />);
  // The component also draws nothing before its check has finished. Without the wait the
  // expectation would hold even if the check then found words to keep.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(nothing.container.textContent).toBe('');
  await nothing.unmount();

  inFile = saved;
  const { getByTestId } = await render(<KeptWords filePath={path} />);
  await getByTestId('own-page').click();
  await expect.poll(() => readDraft(path)).toBeNull();
  expect(sent).toContainEqual(expect.objectContaining({ folderPath: 'ada/plan', content: mine }));
  // Others have written its scripts.
  expect(sent).toContainEqual(
    expect.objectContaining({ address: expect.stringMatching(/pagePath=team%2FPlans%2Fplan.html$/) }),
  );
  allWorkspaces.set([]);
  vi.unstubAllGlobals();
});
