/*
 * Follows a sample statement of four pages through planning, copying and the review itself, in a
 * real browser. The early tests call the plan and the copy directly and measure how dark the
 * finished pictures are where the bars lie. Later ones work the dialog as a person would and look
 * at what reaches send. Most expectations rest on the same five bars, so a change to the sample
 * statement touches nearly all of them.
 */
import axe from 'axe-core';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { commands, page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { isPicturePdf, writePicturePdf } from '#shared/asks/blackout/picture-pdf.ts';
import '../../core/kit/look.css';
import { pdfFirstPage } from '../pdf/first-page.ts';
import { closePdf, openPdf } from '../pdf/open-pdf.ts';
import { BlackoutReview } from './blackout-review.tsx';
import { type BlackoutCopy, makeCopy } from './make-copy.ts';
import { type BlackoutBar, planBlackout } from './plan-blackout.ts';
import { statementPdf } from './statement-pdf.ts';

afterEach(() => cleanup());

async function planned() {
  const pdf = await openPdf(statementPdf());
  // Closed only when the test is over, since the copy is drawn from the open document.
  onTestFinished(() => closePdf(pdf));
  return { pdf, plan: await planBlackout(pdf) };
}

/**
 * Turns each byte into one character, as btoa takes only characters up to 255. The PDF travels to
 * the command as text.
 */
const base64 = (bytes: Uint8Array): string =>
  btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));

test('numbers are covered wherever they stand, and pages that only are pictures are named', async () => {
  const { plan } = await planned();
  // Keys are written without separators and in lower case, so the number on page 1 and the one on
  // page 2 share a key although they are two bars.
  expect(plan.bars.map(({ page: n, kind, key }) => `${n} ${kind} ${key}`)).toEqual([
    '1 ssn 219097777',
    '1 account 000123456789',
    '1 iban de89370400440532013000',
    '2 ssn 219097777',
    '3 routing 021000021',
  ]);
  expect(plan.pages.map(({ unread }) => unread)).toEqual([undefined, undefined, undefined, 'picture']);
  // The third page lies on its side: 792 by 612 points, where an upright Letter page has 612 by
  // 792.
  expect([plan.pages[2]!.widthPt, plan.pages[2]!.heightPt]).toEqual([792, 612]);
});

test('nothing lies beneath the bars of a copy, and what was typed into its form is there', async () => {
  const { pdf, plan } = await planned();
  // The account number is uncovered. Four bars remain with three different values, and the copy
  // names each value once.
  const copy = await makeCopy(pdf, plan, new Set(['000123456789']));
  expect([copy.keys, copy.kinds]).toEqual([
    ['219097777', 'de89370400440532013000', '021000021'],
    ['ssn', 'iban', 'routing'],
  ]);
  // Bars count pages from 1 and the array from 0. The first box of each bar is measured.
  const inked = await Promise.all(
    plan.bars.map(async ({ page: n, boxes }) => inkIn(copy.pages[n - 1]!.jpeg, boxes[0]!)),
  );
  // A bar fills nearly all of its box, over 98 percent; writing fills some of it, and an empty
  // field next to nothing. The second bar is the uncovered one, so its number must be there to
  // read.
  expect(inked.map((share) => (share > 0.98 ? 'covered' : share > 0.02 ? 'written' : 'empty'))).toEqual([
    'covered',
    'written',
    'covered',
    'covered',
    'covered',
  ]);
  // Left, top, width and height as shares of a page of 612 by 792 points. Typed words without a
  // bar stand here and must have been drawn into the picture.
  const name: BlackoutBar['boxes'][number] = [72 / 612, 270 / 792, 228 / 612, 22 / 792];
  expect(await inkIn(copy.pages[0]!.jpeg, name)).toBeGreaterThan(0.02);
  expect(isPicturePdf(writePicturePdf(copy.pages))).toBe(true);
});

test('a copy of the first pages says that there are more', async () => {
  const { pdf, plan } = await planned();
  // A plan cut to one page. The copy has two, as the words of the ending get a page of their own;
  // without an ending the whole plan gives exactly its four.
  const first = { ...plan, pages: plan.pages.slice(0, 1) };
  const [copy, whole] = [
    await makeCopy(pdf, first, new Set(), { ending: 'One of four' }),
    await makeCopy(pdf, plan, new Set()),
  ];
  expect([copy.pages.length, whole.pages.length, whole.unread]).toEqual([2, 4, [4]]);
  // The middle of the added page holds some ink, so the words were really drawn.
  expect(await inkIn(copy.pages[1]!.jpeg, [0.4, 0.3, 0.2, 0.3])).toBeGreaterThan(0.01);
});

test('another program finds no word in a copy', async ({ skip }) => {
  const words = await commands.pdfWords(base64(statementPdf()));
  if (words === null) skip('pdftotext is not installed');
  // First it is shown that the program does find the number in the statement. Without this,
  // finding nothing in the copy would prove nothing.
  expect(words).toContain('219-09-7777');
  const { pdf, plan } = await planned();
  const { pages } = await makeCopy(pdf, plan, new Set());
  expect(await commands.pdfWords(base64(writePicturePdf(pages)))).toBe('');
});

test('a number that is uncovered once is readable on every page of what is sent', async () => {
  await page.viewport(1100, 800);
  const send = vi.fn(async (_copy: BlackoutCopy) => {});
  const onClose = vi.fn();
  await render(<BlackoutReview bytes={statementPdf()} name="Statement.pdf" send={send} onClose={onClose} />);
  const bars = () => page.getByTestId('teammate-blackout-bar').elements() as HTMLElement[];
  await expect.poll(() => bars().length, { timeout: 60_000 }).toBe(5);
  await expect.element(page.getByText(/are pictures.*: 4\./)).toBeVisible();
  bars()[0]!.click();
  // Bars 1 and 4 carry the same number, so one click releases both.
  await expect
    .poll(() => bars().map((bar) => bar.ariaPressed))
    .toEqual(['false', 'true', 'true', 'false', 'true']);
  expect(page.getByRole('switch', { name: /ending in 7777/ }).element().ariaChecked).toBe('false');
  // Animations are brought to their end, or the colours measured would be those of a half-faded
  // dialog.
  for (const animation of document.getAnimations()) animation.finish();
  const { violations } = await axe.run(page.getByRole('dialog').element(), { preload: false });
  expect(violations.map(({ id }) => id)).toEqual([]);
  await page.getByRole('button', { name: 'Send the copy' }).click();
  // Four pages are drawn anew, which takes a busy machine its time.
  await expect.poll(() => onClose.mock.calls.length, { timeout: 60_000 }).toBe(1);
  // The released number is missing from the keys of the copy; the other three are still covered.
  expect(send.mock.calls[0]![0].keys).toEqual(['000123456789', 'de89370400440532013000', '021000021']);
});

// Two bytes can't be opened as a PDF. There is no plan then, and so nothing to send.
test('a file that is no PDF is not sent', async () => {
  await render(<BlackoutReview bytes={Uint8Array.of(1, 2)} name="x.pdf" send={vi.fn()} onClose={() => {}} />);
  await expect.element(page.getByText(/Nothing was sent/)).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Send the copy' })).toBeDisabled();
});

test('the first page is shown small', async () => {
  const bytes = statementPdf();
  const { url, pages, aspect } = await pdfFirstPage(bytes, 180);
  URL.revokeObjectURL(url);
  // 612 / 792 is 0.773, hence "0.77". The length is checked because a buffer handed over to a
  // worker is left with 0 bytes, and the caller may still need them.
  expect([pages, aspect.toFixed(2), bytes.length > 0]).toEqual([4, '0.77', true]);
});

/** The share of dark points in a part of a picture. */
async function inkIn(
  jpeg: Uint8Array,
  [left, top, width, height]: BlackoutBar['boxes'][number],
): Promise<number> {
  const picture = await createImageBitmap(new Blob([new Uint8Array(jpeg)]));
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  const context = canvas.getContext('2d')!;
  context.drawImage(picture, 0, 0);
  // Two pixels are left out on each side, hence 4 less in width and height, so that soft edges
  // from drawing and JPEG don't count.
  const inside = [
    left * picture.width + 2,
    top * picture.height + 2,
    width * picture.width - 4,
    height * picture.height - 4,
  ];
  const { data } = context.getImageData(...(inside.map(Math.round) as [number, number, number, number]));
  let dark = 0;
  // Each point takes four bytes, and the red one stands for it, which is enough for black on
  // white. Below 100 of 255 counts as dark.
  for (let at = 0; at < data.length; at += 4) if (data[at]! < 100) dark++;
  return dark / (data.length / 4);
}
