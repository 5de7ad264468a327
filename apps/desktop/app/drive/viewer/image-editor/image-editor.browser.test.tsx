/*
 * Mounts the whole editor in a browser and works it by button, pointer and keyboard, with `fetch`
 * replaced by a small service. Reads of a picture get `inFile`; other requests are noted in
 * `asked` and answered with `refusal`, if there is one, or with the key of a written picture. The
 * three are set afresh before each test, and a test changes `refusal` or `inFile` midway to make a
 * request fail or the file differ. What the editor tells its surroundings is read from the mocks
 * in `host`.
 */
import axe from 'axe-core';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast, subscribeToNotices } from '../../../core/kit/notices/notices.ts';
import { mayLeave } from '../../../core/overlays/leave-question.ts';
import { readableContext } from './draw-picture.ts';
import { ImageEditor } from './image-editor.tsx';

const KEY = 'ws/Trips/bay.png';
const host = { onClose: vi.fn(), onWrote: vi.fn(), onCopySaved: vi.fn() };
/** What the service was asked to change: the route, and the body. */
let asked: [string, Record<string, unknown>][];
/**
 * While it is set, each request but the reads of a picture gets this answer. It is cloned for
 * every use, as the body of a response can be read only once.
 */
let refusal: Response | null;
/**
 * What a read gives for any key. A test that swaps it after the editor has opened plays somebody
 * else writing to the file.
 */
let inFile: Blob;

beforeEach(async () => {
  await page.viewport(1200, 800);
  [asked, refusal] = [[], null];
  // A blank PNG of 300 by 200. It has to be made before `fetch` is replaced, since it is itself
  // fetched from a data address.
  inFile = await (await fetch(readableContext({ width: 300, height: 200 })!.canvas.toDataURL())).blob();
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    if (address.includes('/media/raw/')) return new Response(inFile);
    // A body that isn't JSON, such as an uploaded file, is noted as an empty object.
    const sent = await new Response(body).json().catch(() => ({}));
    // Noted before it is answered, so the count below already includes this request: the first new
    // picture is 1.png.
    asked.push([address.split('/api/v1')[1]!, sent]);
    return (
      refusal?.clone() ??
      Response.json({ key: sent.saveAs === 'replace' ? sent.key : `ws/Trips/${asked.length}.png` })
    );
  });
  await render(
    <div style={{ height: 780 }}>
      <ImageEditor imageKey={KEY} {...host} />
      <NoticeHost />
    </div>,
  );
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
  // The toasts are kept outside the rendered tree, so they would otherwise still be there in the
  // next test.
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Gives back a poll, not a text: the matcher called on it has to be awaited.
 */
const status = () => expect.poll(() => document.querySelector('.ie-status')?.textContent);
const instruction = page.getByRole('textbox');
const dab = (x: number) => page.getByRole('application').click({ position: { x, y: 100 } });
const turn = async (): Promise<void> => {
  await button('Adjust').click();
  await button('Turn right').click();
};

test('a marked spot is changed, compared, undone and redone, and the editor is left on what it shows', async () => {
  // The spaces around the words test the trimming: the request below holds just "a boat". Words
  // alone don't enable the button as long as no spot is marked.
  await instruction.fill('  a boat ');
  await expect.element(button('Change the spot')).toBeDisabled();
  await dab(100);
  await button('Change the spot').click();
  await status().toBe('1.png');
  expect(asked).toEqual([
    ['/images/spot', { key: KEY, instruction: 'a boat', mask: expect.stringMatching(/^iVBOR/) }],
  ]);
  await expect.element(instruction).toHaveValue('');

  // A marking that hasn't been used takes the first undo, and the version stays. Only the second
  // undo steps back to the picture before.
  await dab(200);
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(button('Clear the marking')).toBeDisabled();
  await status().toBe('1.png');
  await userEvent.keyboard('{Control>}z{/Control}');
  await status().toBe('bay.png');
  await userEvent.keyboard('{Control>}{Shift>}Z{/Shift}{/Control}');
  await status().toBe('1.png');

  // Escape undoes one layer at a time: pressed in the text field it leaves the comparison up, the
  // next press ends the comparison, and the third closes the editor with the key of the version on
  // screen.
  await button('Compare').click();
  await instruction.click();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('img', { name: 'Before' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('img', { name: 'Before' })).not.toBeInTheDocument();
  expect(host.onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => host.onClose.mock.calls).toEqual([['ws/Trips/1.png']]);
});

test('a spot is marked with the keyboard, and a lasso of two points marks nothing', async () => {
  await button('Lasso').click();
  (page.getByRole('application').element() as HTMLElement).focus();
  // A space starts the lasso and another ends it. One move between them makes two points, which
  // enclose nothing; the longer path below goes right and then down, and so has an area.
  await userEvent.keyboard(' {Shift>}{ArrowRight}{/Shift} ');
  await expect.element(button('Clear the marking')).toBeDisabled();
  await userEvent.keyboard(' {Shift>}{ArrowRight>3/}{ArrowDown>3/}{/Shift} ');
  await expect.element(page.getByText('Describe the change in a few words.')).toBeVisible();
});

// In turn: a known problem has words of its own, which win over the service's message; an unknown
// one with a 400 shows that message; a 403 has a fixed text; anything else gets the general one.
test.each([
  [400, { problem: 'empty', message: 'no' }, 'Nothing is marked. Mark a spot and try again.'],
  [400, { problem: 'unheard-of', message: 'Not of a person.' }, 'Not of a person.'],
  [403, { message: 'Forbidden' }, 'You can’t change pictures here.'],
  [503, { message: 'Busy' }, 'The picture couldn’t be changed. Please try again.'],
])('a refusal %d %o is told, once, and the words stay', async (code, data, told) => {
  refusal = Response.json(data, { status: code });
  // Gathers every message that appears during the test, so a second, different one fails it even
  // if it is gone by the time of the check.
  const toasts = new Set<string>();
  onTestFinished(subscribeToNotices(() => currentNotices().toasts.map(({ message }) => toasts.add(message))));
  await button('The whole picture').click();
  await instruction.fill('winter');
  await button('Change the picture').click();
  await expect.poll(() => [...toasts]).toEqual([told]);
  await expect.element(instruction).toHaveValue('winter');
  // A single entry also shows that the refused request wasn't sent again.
  expect(asked).toEqual([['/images/refine', { key: KEY, instruction: 'winter' }]]);
});

test('unsaved adjustments hold back a redraw, and are not left without a question', async () => {
  await turn();
  await button('Ask Vyr').click();
  await expect.element(button('Redraw')).toBeDisabled();
  await button('Done').click();
  // The Escape is meant for the question, so the focus must have moved into it before the key is
  // pressed.
  await expect.poll(() => document.activeElement?.closest('[aria-modal]')).toBeTruthy();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Discard')).not.toBeInTheDocument();
  // The editor's own timer, which ends the question, was set before this one.
  await new Promise((resolve) => setTimeout(resolve));
  expect(host.onClose).not.toHaveBeenCalled();
  await button('Done').click();
  await button('Discard').click();
  await expect.poll(() => host.onClose.mock.calls).toEqual([[KEY]]);
});

test('a copy adds no version', async () => {
  await turn();
  await button('Save a copy').click();
  await status().toBe('bay.png');
  // Matched in part, as the recipe has more fields than the turn.
  expect(asked).toMatchObject([['/images/adjust', { key: KEY, saveAs: 'copy', recipe: { rotate: 90 } }]]);
  expect([host.onWrote.mock.calls, host.onCopySaved.mock.calls]).toEqual([
    [['ws/Trips/1.png']],
    [['ws/Trips/1.png']],
  ]);
  await expect.element(button('Undo')).toBeDisabled();
});

test('an undone save is undone in the file at once, and not on screen while that fails', async () => {
  const routes = () => asked.map(([route]) => route);
  await turn();
  await button('Save').click();
  await expect.element(page.getByText('Adjustments saved')).toBeVisible();
  // The file can't be put back now, so the step back must not show either: Redo stays disabled
  // because the saved version is still the last and the one on screen.
  refusal = new Response(null, { status: 503 });
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(page.getByText('The picture couldn’t be changed. Please try again.')).toBeVisible();
  await expect.element(button('Redo')).toBeDisabled();
  refusal = null;
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(button('Redo')).toBeEnabled();
  // Stepping back over a save that replaced the file uploads the earlier picture under the same
  // key.
  expect(routes().at(-1)).toBe('/media/upload');
  expect(host.onWrote).toHaveBeenLastCalledWith(KEY);
});

test('stepping back leaves alone what somebody else has put in the picture’s place', async () => {
  await turn();
  await button('Save').click();
  await expect.element(page.getByText('Adjustments saved')).toBeVisible();
  // The undo has to notice the other bytes before it writes: only the save is among the requests,
  // with no upload after it.
  inFile = new Blob(['theirs']);
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(page.getByText('The file has changed since you looked at it.')).toBeVisible();
  expect(asked.map(([route]) => route)).toEqual(['/images/adjust']);
});

test.each(['Save', 'Save a copy'])(
  '“%s” leaves alone what somebody else has put in the picture’s place meanwhile',
  async (name) => {
    await turn();
    // Swapped after the picture was opened and turned. The difference is found before anything is
    // sent, so no request is noted at all.
    inFile = new Blob(['theirs']);
    await button(name).click();
    await expect.element(page.getByText('The file has changed since you looked at it.')).toBeVisible();
    expect(asked).toEqual([]);
  },
);

test('whoever goes to another place is asked about unsaved adjustments, once', async () => {
  expect(await mayLeave()).toBe(true);
  await turn();
  // Not awaited yet: with unsaved adjustments the answer comes only when a button of the question
  // is pressed, so waiting here would never end.
  const staying = mayLeave();
  await button('Cancel').click();
  expect(await staying).toBe(false);
  const leaving = mayLeave();
  await button('Discard').click();
  // Discarding settles the matter: the second call answers true without another question.
  expect([await leaving, await mayLeave()]).toEqual([true, true]);
});

test('every tool has names for screen readers', async () => {
  for (const name of ['Ask Vyr', 'Adjust', 'Colour', 'Text', 'Add a label']) {
    await button(name).click();
    const { violations } = await axe.run('.ie', { rules: { 'color-contrast': { enabled: false } } });
    // The tool's name is put before each finding, so that a failure tells which panel it came
    // from.
    expect(violations.map(({ id }) => `${name}: ${id}`)).toEqual([]);
  }
});
