// The pieces of partners' forms, as people use them.
import { type ReactNode, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { FormField } from '../../core/form/form-field.tsx';
import { AuthedThumb } from './authed-thumb.tsx';
import { FilePickButton } from './file-pick-button.tsx';
import { UrlListEditor } from './url-list-editor.tsx';

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNkYAAAAAYAAjCB0C8AAAAASUVORK5CYII=';
const picture = () => new Response(Uint8Array.fromBase64(PIXEL), { headers: { 'Content-Type': 'image/png' } });

test.each<[string, { url?: string; name?: string; kind?: string }, Response, string, number]>([
  ['a picture', { name: 'card.png' }, picture(), 'Attachment card.png', 1],
  ['a picture without a name', {}, picture(), 'Attachment', 1],
  ['a film by its name', { name: 'work.MOV' }, picture(), '▶ work.MOV', 0],
  ['a film by its kind', { kind: 'video' }, picture(), '▶ file', 0],
  [
    'a PDF',
    { name: 'a.pdf' },
    new Response('%PDF-', { headers: { 'Content-Type': 'application/pdf' } }),
    '📎 a.pdf',
    1,
  ],
  [
    'a broken picture',
    { name: 'a.png' },
    new Response('…', { headers: { 'Content-Type': 'image/png' } }),
    '📎 a.png',
    1,
  ],
  ['a refused one', { name: 'a.png' }, new Response(null, { status: 404 }), '📎 a.png', 1],
  ['one of another host', { url: 'https://elsewhere.test/a.png' }, picture(), '📎 file', 0],
])('%s is shown', async (_, file, answer, shown, requests) => {
  const ask = vi.fn(async () => answer);
  vi.stubGlobal('fetch', ask);
  await render(<AuthedThumb url="/api/v1/contractor/files/1" {...file} />);
  const look = () => document.querySelector('img')?.alt ?? document.querySelector('a')?.textContent;
  await expect.poll(look).toBe(shown);
  expect(ask).toHaveBeenCalledTimes(requests);
});

function Links({ onSubmit }: { onSubmit(): void }): ReactNode {
  const [urls, setUrls] = useState(['https://a.test/']);
  return (
    <form onSubmit={onSubmit}>
      <FormField label="Links" hint="Two of them" invalid>
        {(field) => <UrlListEditor {...field} urls={urls} placeholder="" addLabel="Add" onChange={setUrls} />}
      </FormField>
    </form>
  );
}

test('addresses are added by Enter and taken away one by one; what is none stays in the field', async () => {
  const onSubmit = vi.fn();
  await render(<Links onSubmit={onSubmit} />);
  const field = page.getByRole('textbox', { name: 'Links' });
  const links = () => [...document.querySelectorAll('a')].map(({ textContent }) => textContent);
  await expect.element(field).toHaveAccessibleDescription('Two of them');
  await field.fill('b.test');
  await userEvent.keyboard('{Enter}');
  expect(links()).toEqual(['https://a.test/', 'https://b.test/']);
  await field.fill('nothing');
  await page.getByRole('button', { name: 'Add' }).click();
  await expect.element(field).toHaveValue('nothing');
  await page.getByRole('button', { name: 'Remove https://a.test/' }).click();
  expect(links()).toEqual(['https://b.test/']);
  expect(onSubmit).not.toHaveBeenCalled();
});

test('the same file can be picked twice, and is still there when it is read', async () => {
  const read: Promise<string>[] = [];
  const onPick = (files: readonly File[]) => read.push(Promise.resolve().then(() => files[0]!.text()));
  await render(<FilePickButton label="Choose" accept=".txt" onPick={onPick} />);
  const input = page.getByLabelText('Choose');
  for (const _ of [1, 2]) await input.upload(new File(['words'], 'a.txt'));
  expect(await Promise.all(read)).toEqual(['words', 'words']);
});
