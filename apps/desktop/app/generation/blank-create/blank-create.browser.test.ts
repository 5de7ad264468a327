/*
 * Creates a document through `oneAtATime` with a stubbed host and `fetch`, and checks what is sent
 * and which file is opened.
 */
import { expect, test, vi } from 'vitest';
import { oneAtATime } from './blank-create.ts';

test('a new document is made in one step, with what it holds', async () => {
  const sent: { address: string; content: string }[] = [];
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    sent.push({ address, ...(await new Response(body).json()) });
    return Response.json({ filePath: 'ws/Fair/a.html' });
  });
  const openFile = vi.fn();
  const create = oneAtATime(() => ({
    t: (key) => key,
    locale: 'en',
    placePage: (folder, name, make) => make(folder, `${name}.html`),
    openFile,
  }));
  expect(await create('document', 'ws/Fair')).toBe('ws/Fair/a.html');
  vi.unstubAllGlobals();
  // The list must hold exactly one request, already with the heading in it. Creating an empty file
  // and filling it afterwards would fail here.
  expect(sent).toEqual([expect.objectContaining({ content: expect.stringContaining('<h1') })]);
  expect(openFile).toHaveBeenCalledWith('ws/Fair/a.html');
});
