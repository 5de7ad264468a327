/*
 * Runs the export of the open page in a browser, from the chooser to the HTML that is handed to
 * the download. The file on disk is a variable that the stubbed host reads anew each time, so the
 * test can change it or make it fail between two exports.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { exportChooser } from '../../exports/chooser/choose-format.ts';
import { downloadPageExport } from '../../exports/download-export.ts';
import { openPageCopy } from '../open-page/changes/page-copy.ts';
import { setLivePage } from '../open-page/live-page.ts';
import { openFile } from '../open-page/open-file.ts';
import { exportOpenPage } from './export-doors.ts';
import { showPage, startInWorkspace } from './test-answers.ts';

// With `spy` the module keeps its real code, and only the function given an answer below is
// replaced.
vi.mock('../../exports/download-export.ts', { spy: true });

const page = (words: string) =>
  `<!DOCTYPE html><html><head><title>Plan</title></head><body><p data-lumivex-ele-id="a">${words}</p></body></html>`;

beforeEach(() => startInWorkspace([]));
// The live page, the open file and the stubbed global outlive a test, so they are put back by
// hand.
afterEach(() => {
  setLivePage(null);
  openFile.set(null);
  vi.unstubAllGlobals();
});

it('what another window has saved meanwhile is in the file, and one that can’t be read stops nothing', async () => {
  const made = vi.mocked(downloadPageExport);
  made.mockResolvedValue({ fileName: 'Plan.md', bytes: 1, leftOut: { slides: 0, pictures: 0 } });
  let disk: object = { success: true, content: page('First'), revision: 'r1' };
  vi.stubGlobal('veskarune', { readFile: async () => disk });
  showPage('ws/Plan.html', page('First'));
  openFile.update((file) => file && { ...file, permissions: { write: true } });
  // The copy is made from the open file, so the right to write has to be set before this.
  setLivePage(openPageCopy(openFile.get()!, 'r1'));
  const exported = async () => {
    exportOpenPage();
    await expect.poll(() => exportChooser.get()).toBeTruthy();
    const chooser = exportChooser.get()!;
    chooser.select('md');
    chooser.confirm();
    await chooser.answer;
    // The first chooser must be gone, or the next call would find it and confirm the old one.
    await expect.poll(() => exportChooser.get()).toBeFalsy();
    return made.mock.lastCall![0].html;
  };
  disk = { success: true, content: page('First and last'), revision: 'r2' };
  expect(await exported()).toContain('First and last');
  disk = { success: false, status: 500 };
  // The read fails now, yet the newer words are expected: the export before this one has already
  // brought them into the open page.
  expect(await exported()).toContain('First and last');
});
