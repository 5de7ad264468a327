import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { SUBMISSION_NEW_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { pageIdentity } from '../open-page/changes/page-identity.ts';
import { openFile } from '../open-page/open-file.ts';
import { openedOverlays, serviceAnswers, showPage, startInWorkspace } from '../sharing/test-answers.ts';
import { pageHasSubmittedData, useAnswersCounted } from './answered-page.ts';
import { ResponsesPill, useResponsesPill } from './responses-pill.tsx';

const PAGE = 'ws/Class/quiz.html';
const FORM = '<form><input name="answer"></form>';
const REAL = 'GET /pages/p1/responses?limit=1&includeTest=false';
const ALL = REAL.replace('false', 'true');

function Corner() {
  useAnswersCounted();
  return useResponsesPill() && <ResponsesPill endOffset={24} />;
}

beforeEach(() => {
  installOverlayScreens({ responses: (() => null) as never });
  startInWorkspace([]);
  showPage(PAGE, FORM);
  openFile.update((file) => file && { ...file, permissions: {} });
});
afterEach(() => {
  pageIdentity.set({ pageId: null, publicId: null });
  vi.unstubAllGlobals();
});

test('a page that people have answered says how often, hears of the next answer, and leads to them', async () => {
  const table: Record<string, object> = {
    [REAL]: { total: 0 },
    [ALL]: { total: 0 },
    [`GET /pages/resolve?filePath=${PAGE}`]: { id: 'p1' },
  };
  const sent = serviceAnswers(table);
  const screen = await render(<Corner />);
  pageIdentity.set({ pageId: 'p1', publicId: null });
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect([pageHasSubmittedData(), screen.container.textContent]).toEqual([false, '']);

  table[REAL] = { total: 3 };
  sendWindowEvent(SUBMISSION_NEW_EVENT, { pageId: 'another' });
  sendWindowEvent(SUBMISSION_NEW_EVENT, { pageId: 'p1' });
  const pill = screen.getByRole('button', { name: 'Responses 3' });
  await pill.click();
  await vi.waitFor(() => expect(openedOverlays()).toMatchObject({ responses: { type: 'page', id: 'p1' } }));
  expect(sent.filter(({ route }) => route === REAL)).toHaveLength(2);

  await screen.getByRole('button', { name: 'Dismiss' }).click();
  expect(screen.container.textContent).toBe('');
});

test.each([
  ['takes no answers', '<p>Hello</p>', {}],
  ['keeps them from the person', FORM, { responses: false }],
])('nobody asks about a page that %s', async (_, content, permissions) => {
  openFile.update((file) => file && { ...file, content, permissions });
  const sent = serviceAnswers({});
  pageIdentity.set({ pageId: 'p1', publicId: null });
  await render(<Corner />);
  expect(sent).toEqual([]);
});
