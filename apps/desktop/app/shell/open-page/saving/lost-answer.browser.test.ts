/*
 * Plays a service whose answers get lost and checks that writePage still brings the page and the
 * file together without losing words. In each test writeFile throws at first and later answers
 * with a 409 or a new revision, while readFile hands out what the file says by then. Typed text
 * goes in through continueFrom on a page copy opened at revision r1. A refused write is followed
 * by a read, a merge and another write, so one call of writePage can send several requests.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { NamedSave } from '#shared/service/files.ts';
import { construct } from '../../../page-copy/source-document.ts';
import { textWithTagIds } from '../../../page-copy/write-page.ts';
import { openPageCopy } from '../changes/page-copy.ts';
import { setLivePage } from '../live-page.ts';
import type { OpenFile } from '../open-file.ts';
import { writePage } from './write-page.ts';

test('who changes one’s sentence after a save whose answer was lost has changed what that had made of it', async () => {
  const page = (words: string) => `<p data-lumivex-ele-id="a">${words}</p>`;
  const sent: { text: string; name?: string | undefined }[] = [];
  vi.stubGlobal('veskarune', {
    async writeFile(_path: string, text: string, revision: string, _keeps: unknown, { name }: NamedSave) {
      sent.push({ text, name });
      if (sent.length === 1) throw new TypeError('Failed to fetch');
      // Revision r1 is from before the lost save. The name in follows says that the file was built
      // on that save, so its text is the base to merge from.
      if (revision === 'r1') return { success: false, status: 409, follows: sent[0]!.name };
      return { success: true, revision: 'r4' };
    },
    readFile: async () => ({ success: true, content: page('We meet on Monday.'), revision: 'r3' }),
  });
  const file = { filePath: 'ws/plan.html', content: page('We meet.') } as OpenFile;
  const open = openPageCopy(file, 'r1');
  onTestFinished(() => {
    setLivePage(null);
    vi.unstubAllGlobals();
  });
  setLivePage(open);
  open.continueFrom(page('We meet on Friday.'));
  expect(await writePage(open)).toEqual({ kind: 'unreachable' });
  open.continueFrom(page('We all meet on Friday.'));
  expect(await writePage(open)).toMatchObject({ kind: 'saved' });
  // From "We meet on Friday." the file changed the day and the person added "all", so both fit.
  // Measured from "We meet." both sides would have added an ending of their own.
  expect(sent.at(-1)!.text).toBe(page('We all meet on Monday.'));
});

test('what was typed while the line was away stays, also after a save that had arrived right before', async () => {
  const page = (words: string) => `<p data-lumivex-ele-id="a">${words}</p>`;
  let file = page('We meet.');
  let first: string | undefined;
  let tries = 0;
  vi.stubGlobal('veskarune', {
    async writeFile(_path: string, text: string, _revision: string, _keeps: unknown, save: NamedSave) {
      tries++;
      // The first write reaches the file although its answer is lost.
      if (tries === 1) [file, first] = [text, save.name];
      if (tries < 12) throw new TypeError('Failed to fetch');
      // The twelfth request is taken if unheard still names the first save. Otherwise it gets a
      // 409, and the longer text must come through a merge with the file.
      if (!save.unheard?.includes(first!) && tries === 12) return { success: false, status: 409 };
      file = text;
      return { success: true, revision: 'r3' };
    },
    readFile: async () => ({ success: true, content: file, revision: 'r2' }),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const open = openPageCopy({ filePath: 'ws/away.html', content: file } as OpenFile, 'r1');
  open.continueFrom(page('We meet on Friday, all of us.'));
  await writePage(open);
  open.continueFrom(page('We meet on Friday, all of us. Soon.'));
  while (tries < 11) await writePage(open);
  expect(await writePage(open)).toMatchObject({ kind: 'saved' });
  expect(file).toBe(page('We meet on Friday, all of us. Soon.'));
});

test('what was typed in a page whose elements had no ids stays when others have saved these first', async () => {
  const content = '<body><p>One.</p><p>Two.</p></body>';
  // Each call gives ids to a page of its own, so the comparison at the end needs equal structure
  // to get equal ids.
  const edited = (old: string, now: string) => textWithTagIds(construct(content.replace(old, now)));
  let file = edited('Two.', 'Two. There.');
  let tries = 0;
  vi.stubGlobal('veskarune', {
    async writeFile(_path: string, text: string, revision: string) {
      if (++tries === 1) throw new TypeError('Failed to fetch');
      if (revision === 'r1') return { success: false, status: 409 };
      file = text;
      return { success: true, revision: 'r3' };
    },
    readFile: async () => ({ success: true, content: file, revision: 'r2' }),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const open = openPageCopy({ filePath: 'ws/old.html', content } as OpenFile, 'r1');
  open.continueFrom(edited('One.', 'One. Here.'));
  await writePage(open);
  await writePage(open);
  expect(file).toBe(edited('One.</p><p>Two.', 'One. Here.</p><p>Two. There.'));
});
