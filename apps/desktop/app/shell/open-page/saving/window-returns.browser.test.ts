/*
 * Sends the window's `pagehide` and `pageshow` events by hand and checks what the installed saving
 * does about unsaved words. A stubbed `veskarune` stands in for the service, and the page is a
 * bare object with its own edition counter. Both tests run without awaiting anything, so they see
 * only what happens during the events themselves.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { TextWriting } from '../../../drive/viewer/text/text-writing.ts';
import { type LivePage, setLivePage } from '../live-page.ts';
import { pageViewer } from '../page-viewer.ts';
import { installSaving } from './install-saving.ts';

test('what was taken from an open cell as the window went is in its page when the window comes back', () => {
  vi.stubGlobal('veskarune', { writeFile: async () => ({ success: true, revision: 'r2' }) });
  const reload = vi.fn();
  pageViewer.current = { reload } as unknown as typeof pageViewer.current;
  const end = installSaving();
  onTestFinished(() => {
    end();
    setLivePage(null);
    pageViewer.current = null;
    vi.unstubAllGlobals();
  });
  let typed: string | null = 'Soup';
  const page = {
    filePath: 'ws/a.html',
    edition: 0,
    savedEdition: 0,
    saved: { text: '', revision: 'r1' },
  } as LivePage;
  page.text = () => '<p>Soup</p>';
  page.textWithTyped = () => null;
  page.isBeingTypedIn = () => false;
  // Works once: the first call raises `edition` from 0 to 1 and empties `typed`, later calls
  // change nothing.
  page.takeTyped = () => {
    if (typed) page.edition++;
    typed = null;
  };
  setLivePage(page);
  const goAndReturn = () => ['pagehide', 'pageshow'].forEach((name) => void dispatchEvent(new Event(name)));
  goAndReturn();
  expect(reload).toHaveBeenCalledOnce();
  // Edition 1 is still unsaved here, yet nothing new was taken, so a second reload would be wrong.
  goAndReturn();
  expect(reload).toHaveBeenCalledOnce();
});

test('the last words of a text file are on their way as the window goes', () => {
  const writeFile = vi.fn(async (..._given: unknown[]) => ({ success: true, revision: 'r2' }));
  vi.stubGlobal('veskarune', { writeFile });
  const end = installSaving();
  const writing = new TextWriting('ws/list.txt', { text: 'One', revision: 'r1' });
  writing.show();
  onTestFinished(() => {
    end();
    writing.giveUp();
    vi.unstubAllGlobals();
  });
  writing.type('One two');
  for (const name of ['pagehide', 'pageshow']) dispatchEvent(new Event(name));
  // One call also shows that `pageshow` doesn't send the text again.
  expect(writeFile.mock.calls.map((given) => given.slice(0, 3))).toEqual([['ws/list.txt', 'One two', 'r1']]);
});
