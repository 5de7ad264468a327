/*
 * Sends reports through a rendered ReportHost, with `fetch` replaced so that the tests decide how
 * the service answers. The first test takes one report through a refused picture, a failed send
 * and a closed sheet to a send that succeeds. The second goes on typing while a send is under way.
 * Both collect the parsed bodies in `sent`, so what went out is checked as well as what is on the
 * screen.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { TeammateReport } from '#shared/service/support.ts';
import { ReportHost } from './report-host.tsx';
import { openReport } from './report-requests.ts';

afterEach(() => vi.unstubAllGlobals());

/** 3000 pixels wide. */
async function largePicture(type: string): Promise<File> {
  const canvas = new OffscreenCanvas(3000, 20);
  canvas.getContext('2d')!.fillRect(0, 0, 10, 10);
  // The bytes are PNG whatever `type` says, so the GIF below is refused for its declared type
  // alone.
  return new File([await canvas.convertToBlob({ type: 'image/png' })], 'screen', { type });
}

test('a problem goes with its picture; what couldn’t be sent stays, and another request begins anew', async () => {
  const sent: TeammateReport[] = [];
  let status = 500;
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    // Other requests get a 404 and are not counted, so `sent` holds nothing but reports.
    if (!String(address).endsWith('/teammate/reports')) return new Response('{}', { status: 404 });
    sent.push(JSON.parse(await new Response(body).text()));
    return new Response(JSON.stringify({ replyTo: 'ada@lumivex.test' }), { status });
  });
  await render(<ReportHost knownEmail="ada@lumivex.test" />);
  openReport({ from: 'empty' });
  const send = page.getByTestId('report-send');
  const words = page.getByRole('textbox', { name: 'What went wrong?' });
  await expect.element(send).toBeDisabled();
  await expect.element(words).toHaveFocus();
  const file = page.getByTestId('report-file');
  await file.upload(await largePicture('image/gif'));
  await expect.element(page.getByText('This picture can’t be used. Choose a PNG or JPEG.')).toBeVisible();
  await file.upload(await largePicture('image/png'));
  await expect.element(page.getByRole('img', { name: 'Your picture' })).toBeVisible();
  await words.fill('It hangs');
  await send.click();
  await expect.element(page.getByText('This couldn’t be sent. Try again in a moment.')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(words).not.toBeInTheDocument();
  openReport({ from: 'empty' });
  await expect.element(words).toHaveValue('It hangs');
  // Only the words are kept as unsent text. The picture was state of the form, so it is picked
  // again.
  await file.upload(await largePicture('image/png'));
  status = 200;
  await send.click();
  await expect.element(page.getByText('Our answer goes to ada@lumivex.test.', { exact: false })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Close' }).last()).toHaveFocus();
  expect(sent).toHaveLength(2);
  expect(sent[1]).toMatchObject({ surface: 'browser', kind: 'problem', text: 'It hangs', from: 'empty' });
  // The address is known to the host already, so the body doesn't repeat it.
  expect(sent[1]).not.toHaveProperty('email');
  const picture = new Image();
  picture.src = sent[1]!.screenshot!;
  await picture.decode();
  // The 3000 pixels were brought down to 1600 before the picture went.
  expect(picture.naturalWidth).toBe(1600);

  openReport();
  await expect.element(words).toHaveValue('');
});

test('whoever writes on while a report is sent goes on with the rest, and sends that next', async () => {
  const sent: TeammateReport[] = [];
  const answers = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    if (!String(address).endsWith('/teammate/reports')) return new Response('{}', { status: 404 });
    // `push` returns the new length, so the first report waits for `answers[0]` and the second for
    // `answers[1]`.
    await answers[sent.push(JSON.parse(await new Response(body).text())) - 1]!.promise;
    return Response.json({ replyTo: 'ada@lumivex.test' });
  });
  await render(<ReportHost knownEmail="ada@lumivex.test" />);
  openReport();
  const words = page.getByRole('textbox', { name: 'What went wrong?' });
  await words.fill('It hangs');
  await page.getByTestId('report-send').click();
  // The first body has to be recorded before the typing goes on; otherwise the longer text might
  // be what is sent.
  await expect.poll(() => sent.length).toBe(1);
  await words.fill('It hangs when I print');
  answers[0]!.resolve();
  // The eight characters of “It hangs” have gone, and the space after them is trimmed too.
  await expect.element(words).toHaveValue('when I print');
  await page.getByTestId('report-send').click();
  answers[1]!.resolve();
  await expect.element(page.getByText('Our answer goes to ada@lumivex.test.', { exact: false })).toBeVisible();
  expect(sent.map(({ text }) => text)).toEqual(['It hangs', 'when I print']);
});
