import { expect, onTestFinished, test, vi } from 'vitest';
import type { NamedSave } from '#shared/service/files.ts';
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
  expect(sent.at(-1)!.text).toBe(page('We all meet on Monday.'));
});
