/*
 * Mounts usePageLink in a component that draws nothing and answers the service's routes from
 * tables, so that the tests see what the hook makes of each answer. Showing a page changes the
 * open file, the hook asks the service, and each render copies the outcome into two module
 * variables. The answers come in after the render, so the tests poll those variables instead of
 * reading them once.
 */
import { act, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { useStore } from '../../core/store.ts';
import type { LiveUpdate } from '../../publishing/published/use-live-update.ts';
import { openFile } from '../open-page/open-file.ts';
import { usePageLink } from './page-link.ts';
import { serviceAnswers, showPage, startInWorkspace } from './test-answers.ts';

// Takes back the act flag that each test stubs, so that it doesn't reach the next one.
afterEach(() => vi.unstubAllGlobals());

/**
 * The link's state at the last render. A live page that has changed reads "live, changed", so one
 * comparison covers both facts.
 */
let state = '';

let update: LiveUpdate;

function Sign(): ReactNode {
  const page = usePageLink(useStore(openFile));
  state = `${page.link.state}${page.link.state === 'live' && page.link.changed ? ', changed' : ''}`;
  update = page.update;
  return null;
}

test('a page beside the folders that has changed since it was published can be shown as it is now', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  startInWorkspace([]);
  // For ws/notes.html the parent is ws, which has no slash, so the hook builds its target without
  // asking for a folder id. That is why no resolve-path answer is needed here.
  const place = '/workspaces/w1/folders/ws/publish';
  const published = { status: 'PUBLISHED', url: 'http://site/notes', visibility: 'public' };
  const status = `GET ${place}/status?file=notes.html`;
  const asked = serviceAnswers({
    [status]: { ...published, changedSinceLive: true },
    [`POST ${place}/file`]: { url: published.url },
  });
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  await act(async () => showPage('ws/notes.html'));
  await act(async () => root.render(<Sign />));
  await vi.waitFor(() => expect(state).toBe('live, changed'));
  // Read only now, so that the run belongs to the render that already knew of the change.
  await act(() => update.run());
  expect(JSON.stringify(asked)).toContain(`POST ${place}/file`);
  await act(async () => root.unmount());
});

test('a new folder with the name of an earlier one isn’t on the web because that one is', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  startInWorkspace([]);
  // Gives 11111111-1111-… and 22222222-1111-…, two ids that share one path. Both have a status
  // below in either round; only the id told for ws/Fair differs.
  const [old, young] = ['1', '2'].map((digit) => `${digit.repeat(8)}-1111-1111-1111-111111111111`);
  const answer = (id?: string) =>
    serviceAnswers({
      'GET /workspaces/w1/folders/resolve-path?q=ws/Fair': { found: true, folder: { id } },
      [`GET /workspaces/w1/folders/${old}/publish/status?file=index.html`]: { status: 'PUBLISHED', url: 'old' },
      [`GET /workspaces/w1/folders/${young}/publish/status?file=index.html`]: { status: 'DRAFT', url: null },
    });
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  const open = (path: string) => act(async () => showPage(path));
  answer(old);
  await open('ws/Fair/index.html');
  await act(async () => root.render(<Sign />));
  await vi.waitFor(() => expect(state).toBe('live'));
  answer(young);
  // The hook asks for an id when the folder changes. Going by way of ws makes ws/Fair a new folder
  // again; without this step the old id would stay and the state with it.
  await open('ws/notes.html');
  await open('ws/Fair/index.html');
  await vi.waitFor(() => expect(state).toBe('not-published'));
  await act(async () => root.unmount());
});
