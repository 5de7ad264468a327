/*
 * Runs the whole peek in a real browser, with files made in memory, and works it by keys and
 * clicks as a person would. Each file is first drawn as a preview, since the peek needs that
 * entry, and then rendered inside an element that notes which events get out. What is expected is
 * read from the page itself: the count in the find bar, the marks, and the page number. The last
 * test covers a file without words and one that can't be opened.
 */
import axe from 'axe-core';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import '../../../core/kit/look.css';
import { draw, drawKind } from '../previews/draw-preview.ts';
import { ReceivedPeek, type ReceivedPeekProps } from './received-peek.tsx';
import { testPdf } from './test-pdf.ts';

function fileOf(name: string, type: string, bytes: Uint8Array<ArrayBuffer>): ReceivedFile {
  const about = {
    deliveryId: `d-${name}`,
    askId: 'a',
    savedPath: null,
    receivedAt: '',
    url: null,
    canOpen: false,
  };
  return { ...about, name, type, sizeBytes: bytes.length, bytes: async () => bytes };
}

async function peekAt(file: ReceivedFile, more: Partial<ReceivedPeekProps> = {}) {
  await page.viewport(1100, 800);
  const entry = (await draw(file, drawKind(file, {})!, {}))!;
  const [onClose, behind] = [vi.fn(), vi.fn()];
  // Stands for what lies behind the peek. Clicks and keys meant for the peek must not bubble up to
  // it, so the first test expects no call of `behind` at all.
  await render(
    <div onClick={behind} onKeyDown={behind} onPointerDown={behind} onMouseDown={behind}>
      <ReceivedPeek file={file} entry={entry} onClose={onClose} {...more} />
    </div>,
  );
  return { onClose, behind };
}

const marks = (): string[] => [...document.querySelectorAll('mark')].map((mark) => mark.textContent);
const place = () => page.getByTestId('teammate-peek-find').getByRole('status');

async function expectAccessible(): Promise<void> {
  // Brought to their end first, so that the check doesn't see colours of something half faded in.
  for (const animation of document.getAnimations()) animation.finish();
  const { violations } = await axe.run(page.getByRole('dialog').element(), { preload: false });
  expect(violations.map(({ id, nodes }) => [id, nodes[0]?.html])).toEqual([]);
}

test('a text is searched by keys, over and over', async () => {
  // The two hits are about 16,000 characters apart, so the second is out of view until the search
  // scrolls to it, and it also lies in another block of the text.
  const text = `The rent is 900 euros.\n${'All else follows.\n'.repeat(900)}Pay the RENT on the first.`;
  const file = fileOf('Lease.txt', 'text/plain', new TextEncoder().encode(text));
  const { onClose, behind } = await peekAt(file, { from: 'From Ben', ask: { text: 'rent' } });
  await expect.element(page.getByText(/^The rent is/)).toBeInViewport();
  await userEvent.keyboard('{Control>}f{/Control}');
  await expect.element(place()).toHaveTextContent('1 of 2');
  expect(marks()).toEqual(['rent', 'RENT']);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('RENT')).toBeInViewport();
  // Goes round: from the second hit Enter leads to the first, and Shift+Enter leads back from
  // there to the second.
  await userEvent.keyboard('{Enter}{Shift>}{Enter}{/Shift}');
  await expect.element(place()).toHaveTextContent('2 of 2');
  // Pressing the keys again while the bar is open selects anew, so "euro" replaces "rent" and
  // isn't added to it. The "x" typed next makes "eurox", which stands nowhere.
  await userEvent.keyboard('{Control>}f{/Control}euro');
  await expect.element(place()).toHaveTextContent('1 of 1');
  await userEvent.keyboard('x');
  await expect.element(place()).toHaveTextContent('Not found');
  await expectAccessible();
  await userEvent.keyboard('{Escape}');
  // The first Escape closes only the search, and its marks go with it. The one after the click
  // into the text closes the peek.
  expect([onClose.mock.calls.length, marks()]).toEqual([0, []]);
  await page.getByText(/^The rent is/).click();
  await userEvent.keyboard('y{Escape}');
  expect([onClose.mock.calls.length, behind.mock.calls.length]).toEqual([1, 0]);
});

test('a search in a PDF begins on the page that is looked at, and turns to the page of each hit', async () => {
  // The word is on pages 1, 4 and 7, twice on each, which makes six hits.
  const pages = Array.from({ length: 9 }, (_, at) => [
    `Page ${at + 1}`,
    at % 3 ? 'nothing' : 'the rent, and the rent',
  ]);
  await peekAt(fileOf('Lease.pdf', 'application/pdf', testPdf(pages)));
  const shown = page.getByText(/^\d of 9$/);
  const boxes = () => document.querySelectorAll('.rp-mark').length;
  await expect.element(page.getByRole('img', { name: 'Page 1' })).toBeVisible();
  // Right to 2, down to 3, left to 2. The search therefore starts from page 2, and the nearest hit
  // from there on is the first on page 4, the third of six.
  await userEvent.keyboard('{ArrowRight}{PageDown}{ArrowLeft}');
  await expect.element(shown).toHaveTextContent('2 of 9');
  await page.getByRole('button', { name: 'Find in this file' }).click();
  await userEvent.keyboard('rent');
  await expect.element(place()).toHaveTextContent('3 of 6');
  await expect.element(shown).toHaveTextContent('4 of 9');
  await expect.poll(boxes).toBe(2);
  // From the third hit to the fifth, the first on page 7.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(shown).toHaveTextContent('7 of 9');
  // Whoever turns the page stays there.
  await page.getByRole('button', { name: 'Next page' }).click();
  await expect.element(shown).toHaveTextContent('8 of 9');
  await expect.poll(boxes).toBe(0);
  // The step is counted from the current hit and not from the page in view: after the fifth comes
  // the sixth, which is also on page 7. Counted from page 8 it would have gone round to page 1.
  await page.getByRole('button', { name: 'Next match' }).click();
  await expect.element(shown).toHaveTextContent('7 of 9');
  await expect.poll(() => document.querySelector('.rp-words')?.textContent).toContain('the rent, and the rent');
  // Two clicks lead from 7 to 9, the last page. The button keeps the focus there, so the arrow key
  // still turns back to 8.
  await page.getByRole('button', { name: 'Next page' }).click();
  await page.getByRole('button', { name: 'Next page' }).click();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(shown).toHaveTextContent('8 of 9');
  await expectAccessible();
});

test('what has no words says so, and what can’t be read is no empty page', async () => {
  await peekAt(fileOf('Scan.pdf', 'application/pdf', testPdf([[]])));
  await userEvent.keyboard('{Control>}f{/Control}rent');
  await expect.element(place()).toHaveTextContent('No text in this file');
  await cleanup();
  const broken = fileOf('Broken.pdf', 'application/pdf', new Uint8Array(9));
  // Written by hand, as the nine zero bytes are no PDF from which a preview could be drawn. The
  // peek has to find out by itself that the file can't be opened.
  const entry = { kind: 'pdf', url: '', pages: 3, aspect: 0.7 } as const;
  await render(<ReceivedPeek file={broken} entry={entry} onClose={() => {}} />);
  await expect.element(page.getByRole('alert')).toHaveTextContent('This file can’t be shown here.');
});
