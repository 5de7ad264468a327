/*
 * Checks the film's door and sheet in a browser. A table first tests the geometry alone, with
 * plain boxes in place of elements. Then one long test goes through a visit in order: no film, a
 * film named, the sheet opened, focus held, Escape, focus back on the picture. Its steps depend on
 * each other, so they can't be rearranged.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { branding, setBranding } from '../../core/account/branding.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { FilmDoor } from './film-door.tsx';
import { fromThumb } from './sheet-place.ts';

afterEach(cleanup);
const box = (left: number, top: number, width: number, height: number) => ({ left, top, width, height });

// The first row: the scale is 90 / 720 = 0.125, so the frame becomes 160 wide. Then x = 300 + 80 -
// 100 - 80 = 200 and y = 400 + 45 - 50 - 45 = 350. The thumbnail at -91 ends at -1, just above the
// window.
test.each([
  [
    'over its thumbnail',
    box(100, 50, 1280, 720),
    box(300, 400, 160, 90),
    'translate3d(200px, 350px, 0) scale(0.125)',
  ],
  ['not yet laid out', box(0, 0, 1280, 0), box(300, 400, 160, 90), null],
  ['of a thumbnail above the window', box(0, 0, 1280, 720), box(300, -91, 160, 90), null],
  ['of a thumbnail below the window', box(0, 0, 1280, 720), box(300, 9000, 160, 90), null],
])('a frame %s begins there, or in its own place', (_what, frame, thumb, place) =>
  expect(fromThumb(frame, thumb)).toBe(place),
);

test('nothing is framed before somebody wants to watch; the keyboard stays with the film, and goes back to its picture', async () => {
  const { container, rerender } = await render(<FilmDoor />);
  expect(container.innerHTML).toBe('');
  // A path of this site is accepted as a cut, so the iframe loads without the video platform.
  setBranding({ ...branding(), film: { wide: '/favicon.svg', tall: '/favicon.svg', seconds: 59 } });
  await rerender(
    <I18nProvider>
      <FilmDoor />
      <button type="button">Elsewhere</button>
    </I18nProvider>,
  );
  expect(document.querySelector('iframe[src]')).toBeNull();
  await page.getByTestId('film-thumb').click();
  const sheet = page.getByTestId('film-sheet');
  await expect.element(sheet).toHaveFocus();
  expect(document.querySelectorAll('.fi-frame iframe').length).toBe(1);
  // The sheet itself has the focus here, and going back from it leads to its last control, the
  // close button.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(page.getByTestId('film-close')).toHaveFocus();
  page.getByRole('button', { name: 'Elsewhere', includeHidden: true }).element().focus();
  await expect.element(page.getByTestId('film-close')).toHaveFocus();

  let heard = 0;
  const hear = () => heard++;
  // This listener is on the document's bubbling phase. The sheet's own runs in the capture phase
  // and stops the event, so the count stays 0 and the page doesn't react to the same Escape.
  document.addEventListener('keydown', hear);
  await userEvent.keyboard('{Escape}');
  document.removeEventListener('keydown', hear);
  expect(heard).toBe(0);
  await expect.element(page.getByTestId('film-thumb')).toHaveFocus();
  await expect.element(sheet).not.toBeInTheDocument();
});
