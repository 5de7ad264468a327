/*
 * Checks when closing the window brings up the browser's question, while the device refuses to
 * store drafts. A draft shelf whose put rejects leaves typed words in memory alone, and
 * installSaving listens for the closing. One test types in a text file, the other keeps the draft
 * of a page and also looks at the sign in the header. Both wait for draftsStored, because the
 * refusal is known only after the attempt to store.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { clearDraft, draftsStored, loadDrafts } from '../../../drive/files/drafts/page-draft.ts';
import { TextWriting } from '../../../drive/viewer/text/text-writing.ts';
import { SaveStateSign } from '../../header/save-state.tsx';
import { type LivePage, setLivePage } from '../live-page.ts';
import { type OpenFile, openFile } from '../open-file.ts';
import { installSaving } from './install-saving.ts';
import { keepDraft } from './keep-draft.ts';
import { setSaveStatus } from './save-status.ts';

const PATH = 'ws/plan.html';

afterEach(() => {
  setLivePage(null);
  openFile.set(null);
});

/**
 * dispatchEvent returns false when a listener has cancelled the event, so true here means that the
 * person would be asked.
 */
const asks = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

beforeEach(() =>
  loadDrafts(async () => ({
    all: async () => [],
    get: async () => undefined,
    remove: async () => {},
    clear: async () => {},
    put: () => Promise.reject(new DOMException('Full', 'QuotaExceededError')),
  })),
);

it('asks before a window closes that holds the only copy of what was typed in a text file', async () => {
  vi.stubGlobal('veskarune', { writeFile: async () => ({ success: false, status: 0 }) });
  const end = installSaving();
  const writing = new TextWriting('ws/list.txt', { text: 'One', revision: 'r1' });
  onTestFinished(() => {
    writing.giveUp();
    end();
    vi.unstubAllGlobals();
  });
  writing.show();
  expect(asks()).toBe(false);
  writing.type('One two');
  await draftsStored();
  expect(asks()).toBe(true);
});

it('asks before a window closes that holds the only copy of what was typed, and says so until then', async () => {
  const end = installSaving();
  const page = { filePath: PATH, edition: 1, savedEdition: 0, saved: { text: '', revision: null } } as LivePage;
  page.text = () => '<p>words</p>';
  page.textWithTyped = () => null;
  page.isBeingTypedIn = () => false;
  setLivePage(page);
  openFile.set({
    filePath: PATH,
    permissions: { write: true },
    isDirty: true,
    content: '',
  } as unknown as OpenFile);
  setSaveStatus('error');
  const { getByTestId } = await render(<SaveStateSign />);
  // A failed save alone doesn't ask: no draft has been refused by the device yet.
  expect(asks()).toBe(false);

  keepDraft(page);
  await draftsStored();
  expect(asks()).toBe(true);
  await expect
    .element(getByTestId('save-state'))
    .toHaveAttribute('title', expect.stringContaining('this window only'));
  // The draft outlives the open page, so closing the page must not silence the question. Letting
  // the draft go does.
  setLivePage(null);
  expect(asks()).toBe(true);

  clearDraft(PATH);
  expect(asks()).toBe(false);
  end();
});
